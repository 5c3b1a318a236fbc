/** Nobody sees a frame here, so none is waited for. */
export function onNextFrame(callback: () => void) {
  let isWanted = true
  queueMicrotask(() => isWanted && callback())
  return () => {
    isWanted = false
  }
}
