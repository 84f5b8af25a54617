import { useRef, useState } from 'react'

export interface Preference<Value> {
  value: Value
  /** Takes effect at once and is stored nowhere. */
  set: (value: Value) => void
  /** Takes over what is stored for the member; whatever fails leaves the value as it is. */
  load: (memberId: string) => Promise<void>
  /** Takes effect once it is stored. */
  save: (memberId: string, value: Value) => Promise<void>
}

type Column = 'theme_preference' | 'visual_theme' | 'language'

// The backend client weighs more than the first page; it is here by the time a member is.
const userSettings = () => import('#/lib/userSettings')

/** One value that a member chooses and `user_settings` keeps. */
export function usePreference<Value extends string>(
  column: Column,
  name: string,
  initial: Value,
): Preference<Value> {
  const [value, setValue] = useState(initial)
  const changes = useRef(0)

  const set = (next: Value) => {
    changes.current += 1
    setValue(next)
  }

  return {
    value,
    set,
    async load(memberId) {
      changes.current += 1
      const turn = changes.current
      try {
        const { readUserSettings } = await userSettings()
        const stored = (await readUserSettings(memberId))?.[column]
        // What was chosen while this was on its way is newer.
        if (stored && turn === changes.current) setValue(stored as Value)
      } catch (error) {
        console.error(`Failed to load ${name}:`, error)
      }
    },
    async save(memberId, next) {
      try {
        const { saveUserSettings } = await userSettings()
        await saveUserSettings(memberId, { [column]: next })
        set(next)
      } catch (error) {
        console.error(`Failed to save ${name}:`, error)
      }
    },
  }
}
