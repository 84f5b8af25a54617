const HOST = /^[\p{L}\d-]+(\.[\p{L}\d-]+)+(:\d+)?([/?#]|$)/u

/** An address of the web as its owner typed it, also without "https://". Nothing for anything else. */
export const webAddress = (typed = '') => {
  const address = typed.trim()
  if (/^https?:\/\//i.test(address)) return address
  return HOST.test(address) ? `https://${address}` : ''
}
