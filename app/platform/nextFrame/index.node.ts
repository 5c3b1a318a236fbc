/** Calls back without waiting, because Node draws no frames. */
export function onNextFrame(callback: () => void) {
  let isWanted = true
  queueMicrotask(() => isWanted && callback())
  return () => {
    isWanted = false
  }
}
