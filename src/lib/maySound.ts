/** Whether a video may start with its sound on. */
export const maySound = () => true
