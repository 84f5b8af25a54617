/*
 * Gives the comment views one set of actions, whichever of the two kinds of item the comments are
 * on. The comments themselves come from the shared state; the query only triggers a refresh and
 * remembers whether there may be earlier ones.
 */
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { type AppState, useApp } from '#/state/store'

/**
 * Both entries must offer the same names, as useComments calls them without knowing which kind it
 * has.
 */
const actions = {
  post: (app: AppState) => ({
    read: app.getComments,
    refresh: app.refreshComments,
    loadEarlier: app.loadEarlierComments,
    add: app.addComment,
    edit: app.editComment,
    remove: app.deleteComment,
    toggleLike: app.toggleCommentLike,
  }),
  reel: (app: AppState) => ({
    read: app.getReelComments,
    refresh: app.refreshReelComments,
    loadEarlier: app.loadEarlierReelComments,
    add: app.addReelComment,
    edit: app.editReelComment,
    remove: app.deleteReelComment,
    toggleLike: app.toggleReelCommentLike,
  }),
}

/** The comments on a post or reel as they are now, and what can be done with them. */
export function useComments(on: 'post' | 'reel', itemId: string) {
  const comments = useApp(state => actions[on](state).read(itemId))
  // Read without subscribing, since these are functions to call; the line above is what follows
  // the comments.
  const { refresh, loadEarlier, ...changes } = actions[on](useApp.getState())
  // Set once loadEarlier gives a falsy result, which hides the button although the query's own
  // answer still says that there may be more.
  const [reachedStart, setReachedStart] = useState(false)

  // What was held before shows at once.
  const { data: mayHaveEarlier = false, isPending } = useQuery({
    queryKey: ['comments', on, itemId],
    queryFn: () => refresh(itemId),
    staleTime: 0,
    gcTime: 0,
  })

  return {
    ...changes,
    comments,
    isLoading: isPending,
    hasEarlier: mayHaveEarlier && !reachedStart,
    loadEarlier: async () => setReachedStart(!(await loadEarlier(itemId))),
    // The result isn't kept in reachedStart, which concerns the item's comments; a thread compares
    // its own counts instead.
    loadEarlierReplies: (commentId: string) => loadEarlier(itemId, commentId),
  }
}

export type Comments = ReturnType<typeof useComments>
