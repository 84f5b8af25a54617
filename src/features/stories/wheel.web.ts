import type { WheelEvent } from 'react'

const TURN = 1 / 500

/** What a turn of the mouse's wheel over an element multiplies sizes by. */
export const wheel = (onTurn: (factor: number) => void) => ({
  onWheel: ({ deltaY }: WheelEvent) => onTurn(Math.exp(-deltaY * TURN)),
})
