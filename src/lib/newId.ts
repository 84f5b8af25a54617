/** An id made on the device, so that a write that is sent twice is recognised. Not a secret. */
export const newId = () =>
  'xxxxxxxx-xxxx-4xxx-8xxx-xxxxxxxxxxxx'.replace(/x/g, () => Math.floor(Math.random() * 16).toString(16))

/** Whether a text can be an id at all. What a mistyped or cut off address holds need not be asked for. */
export const isId = (text: string) => /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(text)
