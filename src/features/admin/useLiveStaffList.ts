import { useEffect } from 'react'
import { openChannel } from '#/lib/liveChannel'
import { reloadStaffLists } from './staffPages'

// A channel has to be gone before its name can be taken again.
let closing: Promise<unknown> = Promise.resolve()

/** Reads the staff lists anew whenever a row of the table changes, for as long as the screen is open. */
export function useLiveStaffList(channel: string, table: string) {
  useEffect(() => {
    let isOpen = true
    let close: (() => Promise<void>) | undefined
    void closing.then(() => {
      if (!isOpen) return
      const reload = () => void reloadStaffLists()
      close = openChannel(channel, [{ table, event: '*', hear: reload }], { ready: reload })
    })
    return () => {
      isOpen = false
      if (close) closing = close()
    }
  }, [channel, table])
}
