/*
 * Turns a list of test files into one Hermes bytecode program and a source map. A generated entry
 * module links each test path to a function that requires it, Metro bundles this entry with an
 * adapted copy of the project's configuration, and hermesc compiles the result. The adapted
 * resolver decides which modules come from the project and which are swapped for files in the
 * runtime folder.
 */
import { execFileSync } from 'node:child_process'
import { existsSync, writeFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join, relative, resolve } from 'node:path'
import Metro from 'metro'
import type { ConfigT } from 'metro-config'

type Resolve = NonNullable<ConfigT['resolver']['resolveRequest']>

/**
 * Resolves packages from the package.json in the working directory, so the tool has to be started
 * in the project's root.
 */
const require = createRequire(resolve('package.json'))
const inRuntime = (name: string) => resolve('tools/phoneEngine/runtime', name)

/** Small replacements for modules that the tests and the platform files for Node need. */
const standIns: Record<string, string> = {
  'node-sqlite3-wasm': 'node/sqlite.ts',
  ws: 'node/ws.ts',
  'expo-modules-core': 'expoModulesCore.ts',
  'react-native/Libraries/Core/InitializeCore': 'initializeCore.ts',
}
/** Native modules, browsers and servers, which aren't available on the engine. */
const outOfReach =
  /^(expo-.*|@sentry\/.*|@maplibre\/.*|playwright-core|happy-dom|vite(\/.*)?|rolldown(\/.*)?)$/

/** Bundles and compiles tests the way Expo does it for the Android app. */
export async function bundleTests(tests: string[], folder: string) {
  process.env.NODE_ENV = 'production'
  const entry = join(folder, 'entry.js')
  const script = join(folder, 'bundle.js')
  const program = join(folder, 'bundle.hbc')
  writeFileSync(entry, writeEntry(tests))
  await Metro.runBuild(await configure(), {
    entry: relative('', entry),
    out: script,
    platform: 'android',
    dev: false,
    minify: false,
    sourceMap: true,
    sourceMapUrl: 'bundle.js.map',
    customTransformOptions: { engine: 'hermes', routerRoot: 'app' },
    unstable_transformProfile: 'hermes-stable',
  })
  const compiler = require.resolve('hermes-compiler/hermesc/linux64-bin/hermesc')
  execFileSync(compiler, ['-w', '-O', '-g1', '-emit-binary', '-out', program, script])
  // Metro derives the map's file name from `out` by putting .map in place of .js, whatever
  // sourceMapUrl says.
  return { program, sourceMap: join(folder, 'bundle.map') }
}

/**
 * Each require stays inside an arrow function, so bundling pulls in all tests but a test's modules
 * run only when its loader is called. The keys are the paths as given, and the engine must later
 * be passed exactly the same spelling.
 */
function writeEntry(tests: string[]) {
  const loaders = tests.map(
    path => `${JSON.stringify(path)}: () => require(${JSON.stringify(resolve(path))}),\n`,
  )
  return `require(${JSON.stringify(inRuntime('main.ts'))}).run({\n${loaders.join('')}})\n`
}

/** Returns the project's own configuration, but with the platform files for Node. */
async function configure(): Promise<ConfigT> {
  const config = await Metro.loadConfig({ config: 'metro.config.js' })
  const { resolver, transformer, serializer } = config
  return {
    ...config,
    cacheVersion: `${config.cacheVersion} phoneEngine`,
    resolver: { ...resolver, resolveRequest: resolveWith(resolver.resolveRequest!) },
    transformer: {
      ...transformer,
      babelTransformerPath: resolve('tools/phoneEngine/transform.mjs'),
    },
    serializer: {
      ...serializer,
      // No module runs ahead of the entry, so the imports in main.ts decide the order of the
      // setup.
      getModulesRunBeforeMainModule: () => [],
      // beforeModules.ts comes first so that timers and logging exist for the other polyfills.
      // Metro's module system loads even earlier, which lets that file wrap `__d` before modules
      // are defined.
      getPolyfills: options => [
        inRuntime('beforeModules.ts'),
        ...serializer.getPolyfills(options),
        require.resolve('expo/virtual/streams.js'),
      ],
    },
  }
}

const resolveWith =
  (resolveProjects: Resolve): Resolve =>
  (context, name, platform) => {
    const take = (filePath: string) => ({ type: 'sourceFile' as const, filePath })
    const unavailable = take(inRuntime('unavailable.ts'))
    if (standIns[name]) return take(inRuntime(standIns[name]))
    if (name.startsWith('node:')) {
      // For example, node:fs/promises becomes node/fs.promises.ts in the runtime folder.
      const file = inRuntime(`node/${name.slice(5).replace('/', '.')}.ts`)
      return existsSync(file) ? take(file) : unavailable
    }
    if (name === 'vitest') return take(resolve('node_modules/vitest/dist/index.js'))
    if (outOfReach.test(name)) return unavailable

    const path = /^(app|simulation)\//.test(name) ? resolve(name) : name
    try {
      const found = resolveProjects(
        context,
        path === 'react-native' ? 'react-native-web' : path,
        platform,
      )
      if (found.type !== 'sourceFile') return found
      // For example, /app/platform/share/index.native.ts becomes
      // /app/platform/share/index.node.ts, which is taken only if it exists.
      const forNode = found.filePath.replace(
        /(\/app\/platform\/[^/]+\/index)\.native(\.tsx?)$/,
        '$1.node$2',
      )
      return existsSync(forNode) ? take(forNode) : found
    } catch {
      // One import that can't be resolved must not stop the bundle, since it holds all the tests.
      return unavailable
    }
  }
