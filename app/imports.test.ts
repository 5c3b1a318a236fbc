/*
 * Checks the source tree as text. The first test reads the import paths from the code and compares
 * them with the folders that `arrows` allows. The second looks for paths that would collide where
 * case is ignored.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'

/**
 * Alternatives for the regular expression in `mayImport`, so each is a path prefix, and `|`
 * separates them.
 */
const records = 'models|core|platform'
const state = `types|reducers|services|${records}`

/**
 * What each folder may import. Files directly in `app` connect everything, so they may import all.
 */
const arrows = {
  platform: 'platform',
  core: 'core|platform',
  models: records,
  services: `services|${records}`,
  reducers: `actions/[^/]+/types|${state}`,
  actions: `actions|${state}`,
  fixers: `fixers|${state}`,
  sagas: `sagas|fixers|actions|${state}`,
  ui: `ui|actions|${state}`,
  'ui/root': 'MainTask',
  'ui/screens/debug': 'simulation',
}

const findFiles = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' }).map(file => join(folder, file))

test('files only import what their folder may import', () => {
  const sources = findFiles('app').filter(file => /(?<!\.test|\.test-d)\.tsx?$/.test(file))
  const faults = sources.flatMap(file =>
    findImports(file)
      .filter(target => !mayImport(file, target))
      .map(target => `${file} imports ${target}`),
  )
  expect(faults).toEqual([])
})

/**
 * Returns the imported paths from the root of the project, with relative ones resolved against the
 * file's folder. Packages such as `vitest` are left out.
 */
function findImports(file: string) {
  const names = readFileSync(file, 'utf8').matchAll(/\b(?:from|import) ?\(?'([^']+)'/g)
  return [...names]
    .map(([, name]) => (name.startsWith('.') ? join(dirname(file), name) : name))
    .filter(name => /^(app|simulation)\//.test(name))
}

function mayImport(file: string, target: string) {
  if (dirname(file) === 'app') return true
  // One matching entry is enough, so a file in `app/ui/root` may import what `ui` allows and also
  // `MainTask`. A folder without an entry may import nothing from `app` or `simulation`.
  return Object.entries(arrows).some(
    ([folder, allowed]) =>
      file.startsWith(`app/${folder}/`) &&
      new RegExp(`^(${allowed})(/|$)`).test(target.replace(/^app\//, '')),
  )
}

// On systems that ignore case in file names, one would be mistaken for the other.
test('no two files or folders differ only in case', () => {
  const files = ['app', 'simulation', 'e2e', 'tools', 'assets'].flatMap(findFiles)
  // Extensions are dropped so that `Log.ts` and `log.tsx` collide. The set keeps `a.ts` and
  // `a.json` from counting as a collision.
  const paths = [...new Set(files.map(file => file.replace(/\.\w+$/, '')))]
  const lowered = paths.map(path => path.toLowerCase())
  expect(paths.filter((_, index) => lowered.indexOf(lowered[index]) < index)).toEqual([])
})
