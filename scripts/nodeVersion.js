// Runs before everything else, and is written so that even a very old Node.js understands it.
var version = process.versions.node.split('.').map(Number)
if (version[0] < 20 || (version[0] === 20 && version[1] < 18)) {
  console.error(
    'Tethervow needs Node.js 20.18 or newer, and this is ' +
      process.versions.node +
      '. Install it from nodejs.org.',
  )
  process.exit(1)
}
