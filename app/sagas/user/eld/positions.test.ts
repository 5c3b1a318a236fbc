import { SET_APP_STATE } from 'app/actions/app/types'
import { RawDataType } from 'app/models/vehicle/RawData'
import { positioning } from 'app/platform/positioning'
import { getRawDataByTime } from 'app/services/localStorage/rawData'
import { startInTruck } from 'simulation/testing/startInTruck'
import { expect, onTestFinished, test, vi } from 'vitest'

const tunnel = [
  { minutes: 2, speed: 60 },
  { minutes: 15, speed: 60, hasNoFix: true },
  { minutes: 5, speed: 60 },
]

async function startBeforeTunnel(secondsLate = 0) {
  const phone = await startInTruck('08:00', tunnel, { secondsLate })
  return {
    ...phone,
    getPlace: () => {
      const { latitude, locationDescription, kmSinceLastFix } = phone.getState().eld
      return [latitude, locationDescription, kmSinceLastFix]
    },
  }
}

/** Makes the phone report a position in Pennsylvania every second while the app watches it. */
function givePhonePositions() {
  const watch = vi.spyOn(positioning, 'watch').mockImplementation(({ onPosition }) => {
    const timer = setInterval(() => onPosition({ latitude: 40.004, longitude: -80 }), 1000)
    return () => clearInterval(timer)
  })
  onTestFinished(() => watch.mockRestore())
}

test('the last position is used for five miles, and each minute without one is recorded', async () => {
  const { db, getPlace, advanceTimeTo } = await startBeforeTunnel()
  await advanceTimeTo('08:09:59')
  expect(getPlace()).toEqual([41.88, 'IL Chicago Loop', 8])
  await advanceTimeTo('08:10:10')
  expect(getPlace()).toEqual(['X', null, 8.2])
  await advanceTimeTo('08:18')
  expect(getPlace()).toEqual([41.88, 'IL Maywood', null])

  const now = Temporal.Now.instant()
  const anHourAgo = now.subtract({ hours: 1 })
  const losses = await db.dispatch(getRawDataByTime(1, anHourAgo, now, RawDataType.GPSLoss))
  const minutes = losses.reduce((sum, { duration }) => sum + duration!, 0) / 60_000
  expect(minutes).toBeGreaterThan(13.5)
  expect(minutes).toBeLessThan(15)
})

test('the last position is used even if the truck clock is late', async () => {
  const { getPlace, advanceTimeTo } = await startBeforeTunnel(720)
  await advanceTimeTo('08:09')
  expect(getPlace()).toEqual([41.88, 'IL Chicago Loop', 7])
})

test('the phone position replaces the one from the module until the app is in the background', async () => {
  givePhonePositions()
  const { dispatch, getPlace, getState, advanceTimeTo } = await startBeforeTunnel()
  await advanceTimeTo('08:01:50')
  expect(getPlace()).toEqual([41.88, 'IL Chicago Loop', null])
  await advanceTimeTo('08:10')
  expect(getPlace()).toEqual([40, '1mi SW PA Maple Glen', null])
  expect(getState().eld).toMatchObject({ hrLatitude: 40.004, locationFromPhone: true })

  dispatch({ type: SET_APP_STATE, appState: 'background' })
  await advanceTimeTo('08:15')
  expect(getPlace()).toEqual([40, '1mi SW PA Maple Glen', 5])
  await advanceTimeTo('08:18')
  expect(getPlace()).toEqual([41.88, 'IL Maywood', null])
})
