const transformer = require('@expo/metro-config/babel-transformer')

const EXPORTED = /export \{ default as (\w+) \} from ('[^']+');?/g

/**
 * The list of everything that React Native has in browsers runs all of it as soon as a package asks for one thing.
 * Here each part runs when it is first asked for, and what nobody asks for can be left out of the first page.
 */
const runWhenAsked = list => `
  Object.defineProperty(exports, '__esModule', { value: true })
  ${list.replace(EXPORTED, (_all, name, from) => `Object.defineProperty(exports, '${name}', { enumerable: true, get: function () { return require(${from}).default } })`)}
`

module.exports = {
  ...transformer,
  transform: file =>
    transformer.transform(
      /react-native-web\/dist\/index\.js$/.test(file.filename)
        ? { ...file, src: runWhenAsked(file.src) }
        : file,
    ),
}
