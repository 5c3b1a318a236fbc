// @vitest-environment happy-dom
import { act } from 'react'
import { drawScreen, press } from 'simulation/testing/screen'
import { startInTruck } from 'simulation/testing/startInTruck'
import { expect, test } from 'vitest'
import { DrivingPrompts } from './DrivingPrompts'

const drive = { minutes: 4, speed: 50 }

test.each([
  ['CONTINUE', '08:01 driving'],
  ['CHANGE', '08:05 on duty'],
])('a driver who has stopped presses %s, and the log ends with %s', async (answer, event) => {
  // The truck drives from 08:01 to 08:05 and then stands, so at 08:10:20 it has been stopped for
  // more than five minutes. CHANGE is answered after 08:10 but is logged at 08:05, when the truck
  // stopped.
  const phone = await startInTruck('08:00', [{ minutes: 1 }, drive, { minutes: 10 }])
  await phone.advanceTimeTo('08:10:20')
  await drawScreen(phone, <DrivingPrompts />)
  await press(answer)
  await act(() => phone.advanceTimeTo('08:10:40'))
  expect(phone.getEvents().at(-1)).toBe(event)
})

test.each([
  ['CONTINUE', ['08:06 engine on', '08:08 (driving)']],
  ['STOP', ['08:06 normal', '08:08 driving']],
])(
  'a driver in personal conveyance presses %s, and the log ends with %j',
  async (answer, events) => {
    const pause = { minutes: 1, isEngineRunning: false }
    // The drive ends at 08:05 and the engine is off until 08:06. The question is answered at
    // 08:06:20, before the second drive starts at 08:08, so that drive shows which use type
    // applies.
    const phone = await startInTruck('08:00', [{ minutes: 1 }, drive, pause, { minutes: 2 }, drive])
    await phone.choose('personal conveyance')
    await phone.advanceTimeTo('08:06:20')
    await drawScreen(phone, <DrivingPrompts />)
    await press(answer)
    await act(() => phone.advanceTimeTo('08:09'))
    expect(phone.getEvents().slice(-2)).toEqual(events)
  },
)
