/**
 * Calls back while the next frame is being created. Call the result to cancel this. React draws
 * updates from the callback after that frame.
 */
export function onNextFrame(callback: () => void) {
  const frame = requestAnimationFrame(callback)
  return () => cancelAnimationFrame(frame)
}
