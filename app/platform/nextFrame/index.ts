/**
 * Calls back while the next frame is made, unless the function that it gives is called before. What
 * React is given to draw then comes after that frame.
 */
export function onNextFrame(callback: () => void) {
  const frame = requestAnimationFrame(callback)
  return () => cancelAnimationFrame(frame)
}
