/** Browsers refuse a video with sound until somebody has pressed something on the page. */
export const maySound = () => navigator.userActivation?.hasBeenActive ?? false
