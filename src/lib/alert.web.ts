/** Browsers draw no title of their own. */
export const showAlert = (title: string, message: string) => window.alert(`${title}\n\n${message}`)
