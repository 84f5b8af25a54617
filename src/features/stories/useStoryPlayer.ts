import { useRef, useState } from 'react'
import { useApp } from '#/state/store'
import { goBack } from '#/ui/goBack'
import { isActive, type StatusRecord } from './story'
import { readEarlierStories } from './userStories'

/** What lies over a story and holds it. */
export type Panel = 'menu' | 'privacy' | 'viewers'

/** Which of a member's stories is shown, and whether it runs. */
export function useStoryPlayer(held: StatusRecord[], userId: string) {
  const isOwn = useApp(state => state.currentUser?.id === userId)
  const [openedAt] = useState(() => Date.now())
  const [shown, setShown] = useState<StatusRecord>()
  const [isPaused, setPaused] = useState(false)
  const [panel, setPanel] = useState<Panel | null>(null)
  const [lengths, setLengths] = useState<Record<string, number>>({})
  const [round, setRound] = useState(0)

  /** Until when somebody wrote under the story: a tap beside the field ends that, and does no more. */
  const wroteUntil = useRef(0)

  // Owners have their past ones before those that others see.
  const past = isOwn ? held.filter(story => !isActive(story, openedAt)) : []
  const active = held.filter(story => isActive(story, openedAt))
  const stories = [...past, ...active]

  const first = active[0] ?? past.at(-1)
  if (!shown && first) setShown(first)
  // One that has ended meanwhile gives way to the next.
  const place = stories.findIndex(({ id }) => id === shown?.id)
  const later = stories.findIndex(({ created_at }) => shown && created_at > shown.created_at)
  const index = place >= 0 ? place : later >= 0 ? later : stories.length - 1
  const story = stories[index]

  const enter = (next: StatusRecord) => {
    setShown(next)
    setPaused(false)
    setRound(before => before + 1)
  }
  const newestPast = past.at(-1)
  const handleNext = () => {
    const next = stories[index + 1]
    if (next) enter(next)
    else goBack()
  }
  const togglePause = () => setPaused(!isPaused)
  const handlePrev = async () => {
    const previous = stories[index - 1]
    if (previous) return enter(previous)
    if (isOwn && story) {
      const count = await readEarlierStories(userId).catch(() => 0)
      if (count) return
    }
    togglePause()
  }

  return {
    story,
    next: stories[index + 1],
    isOwn,
    /** The bars: those that others can see have one each. */
    count: index < past.length ? 1 : active.length,
    place: index < past.length ? 0 : index - past.length,
    entry: `${story?.id} ${round}`,
    length: story && lengths[story.id],
    isPaused,
    wroteUntil,
    panel,
    setPaused,
    open: setPanel,
    /** Closes what lies over the story, which runs on. */
    close: () => {
      setPanel(null)
      setPaused(false)
    },
    setLength: (id: string, length: number) =>
      setLengths(before => (before[id] ? before : { ...before, [id]: length })),
    restart: () => setRound(before => before + 1),
    /** After the owner took a story away: the one beside it, or the end. Others may be shown by then. */
    leave: (gone: StatusRecord) => {
      const group = isActive(gone, openedAt) ? active : past
      const left = group.filter(({ id }) => id !== gone.id)
      if (!left.length) return goBack()
      const neighbour = left.find(({ created_at }) => created_at > gone.created_at) ?? left.at(-1)
      setShown(now => (now?.id === gone.id ? neighbour : now))
    },
    /** From the stories that others see to those that only their owner still has, if there are any. */
    openPast: newestPast && index >= past.length ? () => enter(newestPast) : undefined,
    handleNext,
    handlePrev,
    togglePause,
  }
}

export type StoryPlayer = ReturnType<typeof useStoryPlayer>
