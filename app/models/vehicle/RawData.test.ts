/*
 * Pins down the row that a module's record becomes for the backend, and the conversion of trouble
 * codes to numbers and back.
 */
import { expect, test } from 'vitest'
import { Device } from './Device'
import { ObdDtc } from './ObdDtc'
import { RawData, RawDataType } from './RawData'
import { Vehicle } from './Vehicle'

test('a record is uploaded with the IDs and terms of the backend', () => {
  const known = {
    devicesById: new Map([[1, new Device({ remoteId: 'D1' })]]),
    vehiclesById: new Map([[2, new Vehicle({ remoteId: 'V5' })]]),
  }
  const record = new RawData({
    deviceId: 1,
    vehicleId: 2,
    type: RawDataType.Partial,
    time: Temporal.Instant.from('2024-01-15T14:30:05Z'),
    speed: 88,
    rpm: 1350,
    engineRunning: true,
    odometer: 201234.5,
    odometerFromMIL: true,
    engineHours: 5012.35,
    gpsLat: 41.87811,
    gpsLon: -87.6298,
    gpsSpeed: 88,
    gpsHeading: 270,
    gpsNumSats: 9,
    gpsDOP: 0.9,
    seqGen: 20240115,
    seqNo: 4711,
    firmwareVersion: '86,1,4',
  })
  // Values follow the order in which `RawData` declares its fields, not the order above, so 1350
  // for `rpm` precedes 88 for `speed`. Reordering those fields would shift the columns.
  expect(JSON.stringify(record.toBackendRow(RawData.backendFieldNames, known))).toBe(
    '["D1","V5","partial",null,"2024-01-15T14:30:05.000Z",null,1350,88,null,201234.5,true,null,' +
      '5012.35,null,true,null,null,41.87811,-87.6298,88,270,9,null,0.9,20240115,4711,"86,1,4",' +
      'null,null,"UNKNOWN",[],"UNKNOWN"]',
  )
  // Each ID exists only in the other map, so both become null instead of leaking a local number. A
  // lamp that is off differs from an unknown one.
  const other = new RawData({ deviceId: 2, vehicleId: 1, mil: false, dtc: [1056] })
  const names = ['deviceId', 'vehicleId', 'mil', 'dtc'] as const
  expect(other.toBackendRow(names, known)).toEqual([null, null, 'OFF', [1056]])
})

test.each([
  ['P0420', 1056],
  ['U3FFF', 65535],
])('the trouble code %s has the number %i', (text, code) => {
  // U is system 3: 3 * 16384 + 0x3FFF = 65535.
  expect(ObdDtc.fromString(text)).toBe(code)
  expect(ObdDtc.toString(code)).toBe(text)
})

// In turn: a second character above 3, a small letter, too short, too long.
test.each(['P4000', 'p0420', 'P042', 'P04200'])('%s is not a valid trouble code', text => {
  expect(ObdDtc.fromString(text)).toBeNull()
})
