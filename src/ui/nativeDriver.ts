/** Where animations of opacity and transforms run beside the app's own code. */
export const nativeDriver = true
