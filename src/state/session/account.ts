import AsyncStorage from '@react-native-async-storage/async-storage'
import type { User as AccountUser } from '@supabase/supabase-js'
import type { StoreApi } from 'zustand'
import { attempt } from '#/lib/attempt'
import type { Json } from '#/lib/database.types'
import type { LegalAcceptanceStatus } from '#/lib/legalAcceptance'
import { supabase } from '#/lib/supabase'
import { saveProfile } from '#/state/profiles/profile'
import type { User } from '#/state/records'
import type { Slice } from '#/state/slice'
import type { AppState } from '#/state/store'
import { readIsOnboarded } from './memberReads'
import { useSession } from './session'
import { resetPassword, signOut } from './signIn'
import { createAccount } from './signUp'

const held = {
  currentUser: null as User | null,
  /** True while somebody is signed in whose row is not here yet. */
  isLoading: true,
  /** Set first of all at sign-out: what still arrives for the member is ignored from then on. */
  isSigningOut: false,
  /** Null while unknown. */
  hasCompletedOnboarding: null as boolean | null,
  legalAcceptanceStatus: null as LegalAcceptanceStatus | null,
  isPasswordRecoveryFlow: false,
  certificates: [] as never[],
  anniversaries: [] as never[],
}

interface Actions {
  login(email: string, password: string): Promise<AccountUser>
  signup(fullName: string, email: string, phoneNumber: string, password: string): Promise<AccountUser>
  logout(): Promise<void>
  deleteAccount(): Promise<true>
  resetPassword(email: string): Promise<void>
  updateUserProfile(changes: Partial<User>): Promise<void>
  checkOnboardingStatus(userId: string): Promise<boolean>
  setLegalAcceptanceStatus(status: LegalAcceptanceStatus | null): void
  clearRecoveryFlow(): void
  logActivity(action: string, resourceType: string, resourceId: string, details?: Json): Promise<void>
}

export type AccountSlice = typeof held & Actions

export const accountSlice: Slice<AccountSlice> = (set, get, store) => ({
  ...held,

  async login(email, password) {
    const { data, error } = await supabase.auth.signInWithPassword({ email, password })
    if (error) {
      console.error('Login error:', error.message)
      throw error
    }
    return data.user
  },

  signup: createAccount,

  async logout() {
    const member = get().currentUser
    set({ isSigningOut: true })
    await cleanUp()
    // While the session still allows it.
    if (member) await goOffline(member.id)
    await signOut()
    await removeStoredSession()
    forget(store)
  },

  async deleteAccount() {
    if (!get().currentUser) throw new Error('No user logged in')
    const { error } = await supabase.rpc('delete_user_account')
    if (error) {
      console.error('Delete account error:', error.message)
      throw error
    }
    set({ isSigningOut: true })
    // First of all: the account's session ended with it, and whoever deleted it isn't asked to sign in again.
    await signOut()
    await cleanUp()
    await removeStoredSession()
    forget(store)
    return true
  },

  resetPassword,

  async updateUserProfile(changes) {
    const member = get().currentUser
    if (!member) return
    try {
      const saved = await saveProfile(member, changes)
      const { currentUser } = get()
      if (currentUser?.id === member.id) set({ currentUser: { ...currentUser, ...saved } })
    } catch (error) {
      console.error('Update profile error:', (error as Error).message)
    }
  },

  checkOnboardingStatus: userId =>
    attempt('Failed to check onboarding status:', false, async () => {
      const hasCompletedOnboarding = await readIsOnboarded(userId)
      // The member may have left meanwhile.
      if (useSession.getState().session?.user.id === userId) set({ hasCompletedOnboarding })
      return hasCompletedOnboarding
    }),

  setLegalAcceptanceStatus: legalAcceptanceStatus => set({ legalAcceptanceStatus }),

  clearRecoveryFlow: () => set({ isPasswordRecoveryFlow: false }),

  async logActivity(action, resourceType, resourceId, details) {
    const { currentUser } = get()
    if (!currentUser) return
    const { error } = await supabase.from('activity_logs').insert({
      user_id: currentUser.id,
      action,
      resource_type: resourceType,
      resource_id: resourceId,
      details: details ?? null,
    })
    if (error) console.error('Log activity error:', error.message)
  },
})

// When a member leaves

type CleanUp = () => unknown
const cleanUps = new Set<CleanUp>()

/**
 * For what lives outside the store: channels and timers opened for a member. Each clean-up runs once, when that
 * member signs out or another one comes. Returns a function that takes the clean-up back.
 */
export function whenMemberLeaves(step: CleanUp) {
  cleanUps.add(step)
  return () => {
    cleanUps.delete(step)
  }
}

async function cleanUp() {
  const steps = [...cleanUps]
  cleanUps.clear()
  const results = await Promise.allSettled(steps.map(async step => step()))
  for (const result of results) {
    if (result.status === 'rejected') console.warn('Clean-up after a member failed:', result.reason)
  }
}

/** Empties everything held for a member, and ends what was opened for them. */
export function forget(store: StoreApi<AppState>) {
  void cleanUp()
  store.setState({ ...store.getInitialState(), isLoading: false }, true)
}

async function goOffline(userId: string) {
  const now = new Date().toISOString()
  const { error } = await supabase
    .from('user_status')
    .update({ status_type: 'offline', last_active_at: now, updated_at: now })
    .eq('user_id', userId)
  if (error) console.error('Error setting offline status:', error.message)
}

/** The client removes its own when it could reach the backend; offline, the session would come back at the next start. */
async function removeStoredSession() {
  try {
    const keys = await AsyncStorage.getAllKeys()
    await AsyncStorage.multiRemove(keys.filter(key => /^(sb-|@supabase)|supabase/.test(key)))
  } catch (error) {
    console.error('Error removing the stored session:', error)
  }
}
