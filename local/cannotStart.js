// Plain JavaScript, as the start needs it before any package is installed.

/** Why a program doesn't start, in words for whoever started it. */
exports.CannotStart = class CannotStart extends Error {}

/**
 * Ends a failed start, with a sentence where the reason is known.
 * @param {unknown} error
 */
exports.endStart = error => {
  const isPlain = error instanceof exports.CannotStart
  console.error(reasonOf(error) ?? (isPlain ? error.message : error))
  process.exit(1)
}

/**
 * What the system's own words mean for whoever starts the program.
 * @param {any} error
 */
function reasonOf(error) {
  const { code, syscall, path, port, severity, errors } = error
  // Tried at several addresses, an error has no words of its own.
  const message = error.message || errors?.[0]?.message
  if (/ENOSPC|No space left on device/.test(`${code} ${message}`)) {
    return 'The disk is full. Make room where the data folder lies, and start again.'
  }
  if (syscall === 'listen') {
    return code === 'EADDRINUSE'
      ? `Port ${port} is in use by another program. Stop that one, or choose another port with PORT.`
      : `Port ${port} can't be opened (${message}). Choose another one with PORT.`
  }
  if (path && ['EACCES', 'EPERM', 'EROFS', 'ENOTDIR', 'EEXIST'].includes(code)) {
    return `${path} can't be written (${code}). Let this user write there, or choose another data folder with DATA_DIR.`
  }
  if (syscall === 'connect' || syscall === 'getaddrinfo' || severity === 'FATAL') {
    return `The database that DATABASE_URL names can't be used: ${message}.`
  }
}
