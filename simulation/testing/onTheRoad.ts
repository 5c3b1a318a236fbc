import { interpolate, type Point } from 'app/core/sphere'
import { positioning } from 'app/platform/positioning'
import { speech } from 'app/platform/speech'
import { vi } from 'vitest'

/** Takes a phone on a drive. Records what it says. */
export function takePhoneAlong(start: Point) {
  const listeners = new Set<(position: Point) => void>()
  vi.spyOn(positioning, 'watch').mockImplementation((({
    onPosition,
  }: {
    onPosition: (position: Point) => void
  }) => {
    listeners.add(onPosition)
    queueMicrotask(() => onPosition(place))
    return () => listeners.delete(onPosition)
  }) as never)
  const said: string[] = []
  vi.spyOn(speech, 'say').mockImplementation(async text => {
    said.push(text)
  })

  let place = start
  const goTo = (position: Point) => {
    place = position
    for (const tell of listeners) tell(position)
  }
  return {
    said,
    goTo,
    /** Drives in a straight line and reports the positions along it. */
    driveTo(end: Point, steps = 20) {
      const from = place
      for (let step = 1; step <= steps; step++) goTo(interpolate(from, end, step / steps))
    },
  }
}
