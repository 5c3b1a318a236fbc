// In place of what makes no sense here, such as servers and browsers: a test that uses it is left out.
module.exports = new Proxy<Record<string | symbol, unknown>>(
  { __esModule: true },
  {
    get(target, name) {
      if (name in target || typeof name === 'symbol') return target[name]
      throw new Error(`needs ${name}`)
    },
  },
)
