/**
 * Types the imports of asset files. An image counts as an image source of React Native, and the
 * other kinds as a number, the ID under which the bundler registers an asset. An extension without
 * a declaration here doesn't compile.
 */
declare module '*.png' {
  const source: import('react-native').ImageSourcePropType
  export default source
}

declare module '*.ttf' {
  const source: number
  export default source
}

declare module '*.woff2' {
  const source: number
  export default source
}

declare module '*.bin' {
  const source: number
  export default source
}

declare module '*.db' {
  const source: number
  export default source
}

declare module '*.geojson' {
  const source: number
  export default source
}

declare module '*.wav' {
  const source: number
  export default source
}
