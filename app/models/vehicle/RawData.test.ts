import { expect, test } from 'vitest'
import { Device } from './Device'
import { ObdDtc } from './ObdDtc'
import { RawData } from './RawData'

test('a record is uploaded with the ids and words of the back-end', () => {
  const known = {
    devicesById: new Map([[1, new Device({ remoteId: 'D1' })]]),
    vehiclesById: new Map(),
  }
  const upload = (record: RawData) =>
    record.toBackendRow(['vehicleId', 'deviceId', 'mil', 'dtcType', 'dtc', 'rpm'], known)
  const record = new RawData({ deviceId: 1, vehicleId: 2, mil: false, rpm: 900 })
  expect(upload(record)).toEqual([2, 'D1', 'OFF', 'UNKNOWN', [], 900])
  expect(upload(new RawData({ dtc: [1056] }))).toEqual([
    null,
    null,
    'UNKNOWN',
    'UNKNOWN',
    [1056],
    null,
  ])
  expect(RawData.backendFieldNames).toHaveLength(32)
})

test.each([
  ['P0420', 1056],
  ['U3FFF', 65535],
])('the trouble code %s is %i', (text, code) => {
  expect(ObdDtc.fromString(text)).toBe(code)
  expect(ObdDtc.toString(code)).toBe(text)
})

test.each(['P4000', 'p0420', 'P042', 'P04200'])('%s is no trouble code', text => {
  expect(ObdDtc.fromString(text)).toBeNull()
})
