/** The name under which the backend client keeps a session on the device. */
export const isSessionKey = (key: string) => /^sb-.+-auth-token$/.test(key)
