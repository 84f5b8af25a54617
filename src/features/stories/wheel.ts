/** Only a mouse has one. */
export const wheel = (_onTurn: (factor: number) => void) => ({})
