/** Caches the function's result for each object. Use it for frozen objects only. */
export function remember<K extends object, V>(compute: (object: K) => V): (object: K) => V {
  const results = new WeakMap<K, V>()
  return object => {
    let result = results.get(object)
    if (result === undefined) {
      result = compute(object)
      results.set(object, result)
    }
    return result
  }
}
