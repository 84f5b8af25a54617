/** Only a browser's page comes with a drawing of the landing screen, see `landingDrawing.web.ts`. */
export const isLandingDrawn = () => false

export const replaceDrawing = (_scroller?: unknown): { pressed?: string | undefined } => ({})
