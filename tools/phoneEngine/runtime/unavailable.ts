// Replaces modules that can't work here, such as servers. Tests that need them are skipped.
module.exports = new Proxy<Record<string | symbol, unknown>>(
  { __esModule: true },
  {
    get(target, name) {
      if (name in target || typeof name === 'symbol') return target[name]
      throw new Error(`needs ${name}`)
    },
  },
)
