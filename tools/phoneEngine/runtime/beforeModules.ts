// Everything that the phone provides to its engine before any module runs.
const { __host } = globalThis
/**
 * The delay must never reach the host as undefined, which there means to wait until nothing else
 * has to run. `setTimeout(run)` gives NaN here, and so 0.
 */
const start = (
  run: (...args: unknown[]) => void,
  ms: unknown,
  isRepeated: boolean,
  args: unknown[],
) => __host.setTimer(args.length > 0 ? () => run(...args) : run, Number(ms) || 0, isRepeated)

Object.assign(globalThis, {
  nativeLoggingHook: (text: string) => __host.print(text),
  nativePerformanceNow: __host.now,
  nativeModuleProxy: {},
  // React Native gets a script address from SourceCode and null, meaning absent, for other
  // modules.
  __turboModuleProxy: (name: string) =>
    name === 'SourceCode' ? { getConstants: () => ({ scriptURL: 'file:///bundle.js' }) } : null,

  setTimeout: (run: () => void, ms: unknown, ...args: unknown[]) => start(run, ms, false, args),
  setInterval: (run: () => void, ms: unknown, ...args: unknown[]) => start(run, ms, true, args),
  clearTimeout: __host.clearTimer,
  clearInterval: __host.clearTimer,
  // The callback runs as a promise job, so an error in it appears as a rejected promise.
  queueMicrotask: (run: () => void) => void Promise.resolve().then(run),
  requestIdleCallback: (run: (deadline: object) => void) =>
    start(() => run({ didTimeout: false, timeRemaining: () => 50 }), 1, false, []),
  cancelIdleCallback: __host.clearTimer,
  requestAnimationFrame: (run: (time: number) => void) =>
    start(() => run(__host.now()), 16, false, []),
  cancelAnimationFrame: __host.clearTimer,
})

// Lets tests replace a module, whether or not it has been loaded.
type Factory = (...args: unknown[]) => void
const modules = globalThis as unknown as {
  __d: (factory: Factory, id: unknown, dependencies: unknown) => void
}
const define = modules.__d
const loaded = new Map<unknown, { exports: unknown }>()
const standIns = new Map<unknown, unknown>()
// A module that has already run gets its exports swapped, though code that holds the old exports
// keeps them. For others, the exports wait until the module is first required.
globalThis.__standIn = (id, exports) => {
  const module = loaded.get(id)
  if (module) module.exports = exports
  else standIns.set(id, exports)
}
modules.__d = (factory, id, dependencies) => {
  const load: Factory = (...args) => {
    const module = args[4] as { exports: unknown }
    loaded.set(id, module)
    if (standIns.has(id)) module.exports = standIns.get(id)
    else factory(...args)
  }
  define(load, id, dependencies)
}
