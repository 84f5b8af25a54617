import { create } from 'zustand'

/** How far every screen stands down from the window's upper edge for something that stays there. */
export const useRoomAtTop = create(() => 0)

export const keepRoomAtTop = (height: number) => useRoomAtTop.setState(height, true)
