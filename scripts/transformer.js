const transformer = require('@expo/metro-config/babel-transformer')

const EXPORTED = /export \{ default as (\w+) \} from ('[^']+');?/g

/**
 * The index of react-native-web loads every one of its modules as soon as a package imports one of them. Here each is
 * loaded when it is first used, and what nobody uses can be left out of the first page.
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
