import { interpolate, type Point } from 'app/core/sphere'
import { positioning } from 'app/platform/positioning'
import { speech } from 'app/platform/speech'
import { vi } from 'vitest'

/** For tests: the phone rides along, and what it says is heard. */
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
    /** In a straight line, telling the position along it. */
    driveTo(end: Point, steps = 20) {
      const from = place
      for (let step = 1; step <= steps; step++) goTo(interpolate(from, end, step / steps))
    },
  }
}
