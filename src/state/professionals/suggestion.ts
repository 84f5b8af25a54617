import { create } from 'zustand'

/** The kind of professional that the assistant has just proposed, by conversation. */
export const useSuggestedProfessional = create<Record<string, string | undefined>>(() => ({}))

/** Offers live help in the conversation, where none is asked for yet. */
export const suggestProfessional = (conversationId: string, type = 'professional') =>
  useSuggestedProfessional.setState({ [conversationId]: type })

export const forgetSuggestion = (conversationId: string) =>
  useSuggestedProfessional.setState({ [conversationId]: undefined })
