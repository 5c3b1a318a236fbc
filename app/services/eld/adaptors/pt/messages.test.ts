/*
 * Drives a PtAdaptor from outside: text goes in as notification bytes, and the tests look at the
 * records it emits, the warnings it logs and the bytes it writes. Each test calls open() for a new
 * adaptor and channel, with the clock set and the transfer already begun. A message runs from "$"
 * to a carriage return, and the tests add both around the texts below.
 */
import { Emitter, listen } from 'app/core/Emitter'
import { configureCategories } from 'app/core/logging'
import { formatInstant } from 'app/core/time/instant'
import type { RawData } from 'app/models/ModelRegistry'
import { startClock } from 'simulation/testing/clock'
import { expect, onTestFinished, test } from 'vitest'
import type { AdaptorChannel, ChannelEvents } from '../../types'
import { PtAdaptor } from './PtAdaptor'

/**
 * Tests make variants of this text by replacing parts such as "V=88" or "143005". If such a part
 * changes here, replace() finds nothing and the test silently uses the valid message.
 */
const live =
  'REV&D=20240115&T=143005&N=4711&E=PER&G=1,9,41.87811,-87.6298,88,270,0.9,0&V=88&R=1350&O=201234.5&H=5012.35&a=2&o=1&l=1'
/**
 * 2004-05-31 is 7168 days before the test clock's date, so the corrected time falls on 2024-01-15.
 */
const stored =
  'RES&D=20040531&T=143005&N=12&E=TR0&G=1,8,40.01,-83.02,0,180,1.1,0&V=0&R=650&O=1000&H=10.5'

class TestChannel extends Emitter<ChannelEvents> implements AdaptorChannel {
  /**
   * With `declare`, this changes only the type. A real field would hide the inherited method.
   */
  declare emit: Emitter<ChannelEvents>['emit']
  /** In hexadecimal. */
  readonly written: string[] = []

  async writeBytes(bytes: Uint8Array) {
    this.written.push(Buffer.from(bytes).toString('hex').toUpperCase())
  }
  async onDeviceDisconnected() {}
}

/** Creates an adaptor that is ready for stored records. The test sends the module's messages. */
function open(name = 'PT30_3456') {
  // The rollover correction compares a record's date with the current one, so the stored record
  // needs this fixed date.
  startClock('2024-01-15T14:30:07Z')
  const warnings: string[] = []
  configureCategories({
    root: { level: 'WARN', handlers: [{ handle: ({ message }) => warnings.push(message) }] },
  })
  // The logging configuration is shared, so this test's handler must not stay for the next one.
  onTestFinished(() => configureCategories({}))

  const channel = new TestChannel()
  const adaptor = new PtAdaptor({ name, rssi: -60 }, channel)
  const records: RawData[] = []
  listen(adaptor, 'newStreamedBleRecord', record => records.push(record))
  listen(adaptor, 'newStoredBleRecord', record => records.push(record))
  const receive = (text: string) => adaptor.bleStreamHandler(null, Buffer.from(text, 'latin1'))
  // Not awaited, because the channel only notes what is written and never answers a command.
  void adaptor.configureDevice().catch(() => {})
  channel.emit('streaming', true)
  adaptor.beginSync()
  receive('$SIF&S=0&M=86,1,4&B=3,2&L=123456&P=4030&v=*1M8GDM9AXKP042788\r')
  return { adaptor, channel, records, warnings, receive }
}

test('notifications of 20 bytes are put together to a record', () => {
  const { records, receive } = open()
  // `[\s\S]` also matches the carriage return, which `.` would leave out, and then the message
  // would never end.
  const notifications = `$${live}\r`.match(/[\s\S]{1,20}/g)!
  expect(notifications).toHaveLength(6)
  notifications.forEach(receive)
  expect(records).toHaveLength(1)
  expect(formatInstant(records[0].time!)).toBe('2024-01-15T14:30:05.000Z')
  expect(records[0]).toMatchObject({
    type: 'partial',
    seqGen: 20240115,
    seqNo: 4711,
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
    firmwareVersion: '86,1,4',
    isLive: true,
    ackRequired: false,
    mil: null,
    dtc: null,
  })

  // A REV with l=0 is a stored one, which is ignored when the module sends its stored records as
  // RES.
  receive(`$${live.replace('l=1', 'l=0')}\r`)
  expect(records).toHaveLength(1)

  receive('$SDG&S=0&e=0,1,1,2,P0420,U0100\r')
  receive('$RSD&d=96,0,255&n=0\r')
  receive(`$${live}\r`)
  // P0420 is read as hexadecimal 0420, which is 1056. Parameter 96 reports 255 of 255, so 100
  // percent, and nothing has reported parameter 38.
  expect(records[1]).toMatchObject({ mil: true, dtcType: 'OBD2', dtc: [1056, 49408] })
  expect(records[1]).toMatchObject({ fuelLevel1: 100, fuelLevel2: null })
})

test("a stored record is acknowledged with the module's own date, even if its GPS clock has started again", async () => {
  const { adaptor, channel, records, receive } = open()
  receive(`$${stored}\r`)
  // The same text again, before the acknowledgement, counts as a copy and gives no second record.
  receive(`$${stored}\r`)
  expect(records).toHaveLength(1)
  const [{ type, time, seqGen, seqNo, isLive }] = records
  expect({ type, seqGen, isLive }).toEqual({ type: 'motionstop', seqGen: 20040531, isLive: false })
  expect(formatInstant(time!)).toBe('2024-01-15T14:30:05.000Z')

  // The packets of two commands that are sent at the same time must not mix.
  await Promise.all([adaptor.ackStoredRecord(seqGen!, seqNo!), adaptor.sendCommand('RDG')])
  // The acknowledgement takes 25 bytes, so it is written as 20 and 5. Both parts must be adjacent,
  // with the other command after them.
  expect(channel.written.join(' ')).toContain(
    '2453455326533D30264E3D313226443D32303034 303533310D 245244470D',
  )
  // Once acknowledged, the same text is accepted again, so a module that missed the
  // acknowledgement gets another one.
  receive(`$${stored}\r`)
  expect(records).toHaveLength(2)
})

test.each([
  ['noise before it', `x\x00$RE$${live}\r`, 1],
  ['another one after it', `$${live}\r$${live}\r`, 1],
  ['the end of another one before it', `&V=0\n$${live}\r`, 1],
  ['no start', `${live}\r`, 0],
])('a message with %s does not affect the next one', (_, text, count) => {
  const { records, receive } = open()
  receive(text)
  expect(records).toHaveLength(count)
  receive(`$${live}\r`)
  expect(records).toHaveLength(count + 1)
})

test('4 kB without the end of a message are dropped', () => {
  const { records, receive } = open()
  receive('$REV&D='.padEnd(5000, '9'))
  receive(`$${live}\r`)
  expect(records).toHaveLength(1)
})

// Required keys are checked in the order DEGHNORTV, so the first row reports E. Month 99 has the
// right number of digits and fails only when the time is parsed. The last two rows are skipped
// without a warning.
test.each([
  ['REV&D=20240115&T=143005', 'missing key E'],
  [live.replace(',270,0.9,0', ''), 'not enough items in GPS field'],
  [live.replace('20240115', '20249915'), 'unreadable time'],
  [live.replace('143005', ''), 'unreadable time'],
  ['SEN&S=0', 'missing key h'],
  ['constructor&l=0', null],
  ['', null],
])('the unreadable message "%s" is skipped', (text, reason) => {
  const { records, warnings, receive } = open()
  receive(`$${text}\r`)
  expect(records).toEqual([])
  expect(warnings).toEqual(
    reason ? [expect.stringMatching(new RegExp(`^malformed message .*${reason}`))] : [],
  )
})

test('values that are not numbers count as missing', () => {
  const { records, receive } = open()
  receive(`$${live.replace('V=88', 'V=').replace('41.87811', 'x').replace('5012.35', 'NaN')}\r`)
  // The longitude is readable, but a position without a latitude is invalid, so both become null.
  expect(records).toMatchObject([{ speed: null, engineHours: null, gpsLat: null, gpsLon: null }])
  receive(`$${live.replace('R=1350', 'R=x').replace('a=2', 'a=x')}\r`)
  expect(records[1]).toMatchObject({ rpm: null, engineRunning: null, speed: 88 })
})

test("a stored record that can't be read is acknowledged, so that it does not hold up the others", async () => {
  const { channel, receive } = open()
  receive(`$${stored.replace('T=143005', 'T=x')}\r`)
  // This is the end of the acknowledgement, as in the test above. It is polled for because
  // receive() doesn't wait for the write.
  await expect.poll(() => channel.written).toContain('303533310D')
})

// With R=0, a V of 7 still means a stopped engine, while 8 leaves it undecided. A value for `a`
// outweighs both speed and rpm, as the row with a=16 shows.
test.each([
  // Values, engine running, engine connected.
  ['V=8&R=0&O=1&H=1', null, true],
  ['V=7&R=0&O=1&H=1', false, true],
  ['V=0&R=50&O=1&H=1', true, true],
  ['V=70&R=1300&O=1&H=1&a=16', false, true],
  ['V=0&R=0&O=0&H=1', false, false],
  ['V=0&R=0&O=0&H=1&a=15', false, true],
])(
  'without a VIN, the engine state is read from "%s"',
  (values, engineRunning, engineConnected) => {
    const { adaptor, records, receive } = open()
    // A VIN of only zeros counts as none, and this message replaces the VIN that open() sent.
    receive('$SIF&S=0&M=86,1,4&B=3,2&L=123456&P=4030&v=*00000000000000000\r')
    receive(`$REV&D=20240115&T=143005&N=1&E=PER&G=1,9,41.9,-87.6,0,0,0.9,0&${values}\r`)
    expect(adaptor).toMatchObject({ vin: '', engineRunning, engineConnected })
    // An odometer of 0 is kept if the engine is connected, and null otherwise.
    expect(records).toMatchObject([{ odometer: engineConnected ? expect.any(Number) : null }])
  },
)
