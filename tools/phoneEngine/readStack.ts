/*
 * Makes the engine's stack traces readable by mapping positions in the bundle to project files and
 * dropping frames of tools and libraries. The map is parsed once, when the first position needs
 * it.
 */
import { readFileSync } from 'node:fs'
import { SourceMap } from 'node:module'
import { relative, resolve } from 'node:path'

const foreign = /^ +at .*(\(native\)|InternalBytecode|node_modules|phoneEngine|\(\))/

/** Returns a function that replaces lines of the bundle with those of the project's files. */
export function createStackReader(mapFile: string) {
  let map: SourceMap | undefined
  const locate = (_: string, line: string, column: string) => {
    map ??= new SourceMap(JSON.parse(readFileSync(mapFile, 'utf8')))
    const found = map.findEntry(Number(line) - 1, Number(column) - 1)
    return 'originalSource' in found
      ? `${relative('', resolve(found.originalSource))}:${found.originalLine + 1}`
      : ''
  }
  // Filtering has to follow the replacement, because only then do the lines show paths such as
  // node_modules. A position without an origin leaves `()`, which the filter also removes.
  return (stack: string) =>
    stack
      .replace(/[^\s(]*bundle\.js:(\d+):(\d+)/g, locate)
      .split('\n')
      .filter(line => !foreign.test(line))
      .join('\n')
}
