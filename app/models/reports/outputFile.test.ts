/*
 * Checks the output file from end to end: a sample day goes through buildDailyReport and
 * writeOutputFile, and the result is compared with literal text or read back by findOutputFaults.
 * Most tests clone the shared `log` and change a few values, so `log` itself has to stay as it is.
 * The signed text is both the expected output of the first test and the faultless input that the
 * test of the strict reader damages. One test creates its reports by hand, because it is only
 * about how several days are merged.
 */
import { DailyLogCarrier, DailyLogDriver, DailyLogVehicle } from 'app/models/log/DailyLogParts'
import { DailyLog, ELDEvent } from 'app/models/ModelRegistry'
import { findOutputFaults } from 'simulation/testing/findOutputFaults'
import { afterEach, expect, test, vi } from 'vitest'
import { buildDailyReport } from './buildReport/buildDailyReport'
import { DailyReport, ReportEldEvent, ReportHeader, ReportUser, ReportVehicle } from './DailyReport'
import { writeOutputFile } from './writeOutputFile'

const date = '2024-01-16'
/**
 * The offset is that of US/Central in January, the carrier's time zone. So at('05:50') appears in
 * the file as 055000.
 */
const at = (time: string) => Temporal.Instant.from(`${date}T${time}:00-06:00`)

const p = { latitude: 32.78, longitude: -96.8 }
/**
 * Four decimals show the rounding: the file has 34.17,-97.14 normally, but 34.2,-97.1 while the
 * truck is in personal conveyance.
 */
const q = { latitude: 34.1743, longitude: -97.1436 }
/**
 * With M for both coordinates, the event's line has M,M, and the typed place appears in the
 * section for annotations, with its comma replaced: "Ardmore; OK".
 */
const typed = { latitude: 'M', longitude: 'M', locationDescription: 'Ardmore, OK' }
const total = (totalVehicleMiles: number, totalEngineHours: number) => ({
  totalVehicleMiles,
  totalEngineHours,
})
/**
 * The trip values have to fit the totals of the same truck: 100000 + 141 miles is the odometer
 * value 100141 at 09:10, and 5000 + 3.3 hours is 5003.3.
 */
const trip = (tripVehicleMiles: number, tripEngineHours: number) => ({
  tripVehicleMiles,
  tripEngineHours,
})

/**
 * Each row has the time, the event type and code, the truck's instanceId and further values. The
 * position of a row is its sequence number, so a new row in the middle also changes the numbers
 * after it, in the expected file and in the conditions for origin and status below. The two rows
 * at 08:00 test the order of events with the same time.
 */
const events: [string, string, string | null, Partial<ELDEvent>][] = [
  ['05:50', '5/1', 'A', total(100000, 5000)],
  ['05:55', '6/1', 'A', { ...total(100000, 5000), ...p }],
  ['06:00', '1/3', 'A', { ...trip(0, 0.1), ...p }],
  ['08:00', '1/4', 'A', { ...trip(110, 2.1), ...typed }],
  ['08:00', '1/1', 'A', { ...trip(110, 2.1), ...typed, annotation: 'Lunch,\r\nnot fuel' }],
  ['08:05', '3/1', 'A', { ...trip(110, 2.2), ...q, annotation: 'To the diner' }],
  ['09:05', '2/1', 'A', { ...trip(140, 3.2), ...q }],
  ['09:10', '6/3', 'A', { ...total(100141, 5003.3), ...q }],
  ['09:15', '3/0', 'A', { ...trip(141, 3.3), ...q }],
  ['10:00', '1/3', 'B', { ...trip(0, 0.2), ...q, isUnidentified: true }],
  ['10:20', '1/4', 'B', { ...trip(10, 0.4), ...q, isUnidentified: true }],
  ['10:30', '7/1', null, { ...total(90010, 4000.4), malfunctionDiagnosticCode: 'L' }],
  ['12:00', '4/1', null, {}],
  ['12:10', '5/2', 'B', total(90010, 4000.4)],
]

/**
 * The log lists truck A first, but B is the current vehicle. The expected file therefore has T200
 * as number 1 and T100 as number 2, and the events without a vehicle refer to number 1.
 */
const log = new DailyLog({
  date,
  startTime: at('00:00'),
  endTime: at('00:00').add({ hours: 24 }),
  driver: new DailyLogDriver({
    firstName: 'Ann',
    lastName: 'Lee',
    email: 'ann@example.com',
    state: 'TX',
    licenseNumber: 'X1234567',
    dutyCycleType: '70/8',
    vehicleType: 'property',
  }),
  carrier: new DailyLogCarrier({
    name: 'Acme, Freight',
    dotNumber: '1234567',
    timezone: 'US/Central',
    startTime: '00:00:00',
  }),
  vehicles: [
    new DailyLogVehicle({
      instanceId: 'A',
      vehiclePowerUnitNumber: 'T100',
      vehicleVin: '1M8GDM9AXKP042788',
    }),
    new DailyLogVehicle({
      instanceId: 'B',
      vehiclePowerUnitNumber: 'T200',
      vehicleVin: '-1FUJGHDV0CLBP8896',
      currentTotalVehicleMiles: 90010,
      currentTotalEngineHours: 4000.4,
    }),
  ],
  currentVehicleInstanceId: 'B',
  trailerInfo: 'TR1 TR2',
  shippingInfo: 'BOL9',
  currentLatitude: 34.17,
  currentLongitude: -97.14,
  maxEldSequenceNo: 14,
  eldEvents: events.map(([time, type, vehicleInstanceId, values], index) => {
    // '3/1' becomes the event type 3 and the event code 1.
    const [eventType, eventCode] = type.split('/').map(Number)
    // Sequence numbers are decimal here and hexadecimal in the file, so row 10 is 000A and row 14
    // is 000E. Rows 4, 5, 6, 9 and 13 have the origin 2, and only row 4 has the record status 2,
    // so both columns are tested with more than one value.
    return new ELDEvent({
      sequenceNo: index + 1,
      eventType,
      eventCode,
      eventDateTime: at(time),
      eventRecordOrigin: [4, 5, 6, 9, 13].includes(index + 1) ? 2 : 1,
      eventRecordStatus: index + 1 === 4 ? 2 : 1,
      vehicleInstanceId,
      ...values,
    })
  }),
})

/**
 * Events are listed newest first. During personal conveyance, from 0006 until 0009 ends it, the
 * miles and hours of 0006 and 0007 are empty, and the coordinates of 0006, 0007 and 0008 have one
 * decimal. 0004 has no annotation, but it is still listed among the annotations because its place
 * was typed. Any change to a line also changes the check value at its end and usually the one of
 * the whole file.
 */
const signedFile = `
ELD File Header Segment:
Lee,Ann,ann@example.com,TX,X1234567,4A
,,,96
T200,-1FUJGHDV0CLBP8896,TR1 TR2,31
1234567,Acme; Freight,8,000000,06,5C
BOL9,0,24
011624,123000,34.17,-97.14,90010,4000.4,C4
KORV,KRV001,,us5555,82
User List:
1,D,Lee,Ann,D7
2,D,DRIVER,UNIDENTIFIED,41
CMV List:
1,T200,-1FUJGHDV0CLBP8896,A5
2,T100,1M8GDM9AXKP042788,EF
ELD Event List:
0009,1,2,3,0,011624,091500,141,3.3,34.17,-97.14,0,2,1,0,0,A8,55
0007,1,1,2,2,011624,090500,,,34.2,-97.1,0,2,1,0,0,79,24
0006,1,2,3,1,011624,080500,,,34.2,-97.1,0,2,1,0,0,71,FC
0005,1,2,1,1,011624,080000,110,2.1,M,M,0,2,1,0,0,60,D5
0004,2,2,1,4,011624,080000,110,2.1,M,M,0,2,1,0,0,78,35
0003,1,1,1,3,011624,060000,0,0.1,32.78,-96.80,0,2,1,0,0,C8,AD
ELD Event Annotations or Comments:
0006,ann@example.com,To the diner,011624,080500,,EC
0005,ann@example.com,Lunch;;not fuel,011624,080000,Ardmore; OK,65
0004,ann@example.com,,011624,080000,Ardmore; OK,A0
Driver's Certification/Recertification Actions:
000D,1,011624,120000,011624,1,3F
Malfunctions and Data Diagnostic Events:
000C,1,L,011624,103000,90010,4000.4,1,3C
ELD Login/Logout Report:
000E,2,ann@example.com,011624,121000,90010,4000.4,0F
0001,1,ann@example.com,011624,055000,100000,5000.0,56
CMV Engine Power-Up and Shut Down Activity:
0008,4,011624,091000,100141,5003.3,34.2,-97.1,T100,1M8GDM9AXKP042788,TR1 TR2,BOL9,85
0002,1,011624,055500,100000,5000.0,32.78,-96.80,T100,1M8GDM9AXKP042788,TR1 TR2,BOL9,8D
Unidentified Driver Profile Records:
000B,1,1,1,4,011624,102000,10,0.4,34.17,-97.14,0,1,0,29,6C
000A,1,1,1,3,011624,100000,0,0.2,34.17,-97.14,0,1,0,79,7C
End of File:
FE4F
`

// This also runs after a test that failed, so the fixed clock can't leak into the next test.
afterEach(() => vi.useRealTimers())

test('the output file is right for a day with two trucks, personal conveyance and unidentified driving', () => {
  // The header contains the time at which the report is created: 12:30 becomes 123000.
  vi.useFakeTimers({ now: at('12:30').epochMilliseconds })
  const dailyLogs = { all: [log], byDate: { [date]: log } }
  const report = buildDailyReport({ date, dailyLog: log, dailyLogs, comment: 'us5555' })
  // The name is filled up to five characters with underscores. Then come the last two digits of
  // the license number, 67, and the sum of its digits: 1+2+3+4+5+6+7 = 28.
  expect(report.filename).toBe('Lee__6728011624-011624014')

  const lines = signedFile.trim().split('\n')
  // The file ends with a carriage return, so splitting it gives one more empty text after the last
  // line.
  expect(writeOutputFile([report], true).split('\r')).toEqual([...lines, ''])
  // This is 60 characters less than the signed file: two for each of the 28 lines with a check
  // value and four for the check value of the file. The commas before the empty values stay.
  expect(writeOutputFile([report])).toHaveLength(1529)
})

// Each row has a text of the signed file, its replacement and a part of the expected message. Only
// the first occurrence is replaced, so a text has to be long enough to hit the intended line. For
// example, the T100 VIN first occurs in the CMV list, and 'BOL9' repeated 11 times has 44
// characters, 4 more than shipping information may have.
test.each([
  ['User List:', 'Users:', 'should be the title "User List:"'],
  ['0007,1,1,2,', '0007,1,2,', 'has 16 fields in place of 17'],
  ['Freight,8,', 'Freight,9,', `multiday basis can't be "9"`],
  ['BOL9,0,24', `${'BOL9'.repeat(11)},0,24`, "shipping can't be"],
  ['X1234567,', ',', 'licence number is missing'],
  ['1M8GDM9AXKP042788', '1M8GDM9A1KP042788', "vin can't be"],
  ['0006,1,2,3,1,', '0006,1,2,3,4,', 'has the code of another event'],
  ['34.17,-97.14,0,2,1,0,0', '34.17,-97.14,0,3,1,0,0', 'there is no vehicle 3'],
  ['011624,091500,141', '011624,090000,141', 'stands below older'],
  ['0,0,A8,55', '0,0,A9,55', 'should have the value A8'],
  ['us5555,82', 'us5555,83', 'has another check value'],
  ['FE4F', 'FE4E', 'should be FE4F'],
])(
  'the strict reader of output files finds the fault if %s is replaced with %s',
  (right, wrong, fault) => {
    // Only the start is trimmed, because the last line break has to become the carriage return at
    // the end of the file.
    const file = signedFile.trimStart().replaceAll('\n', '\r')
    // The undamaged file must have no faults, otherwise the next check could find a message that
    // has nothing to do with the replacement.
    expect(findOutputFaults(file)).toEqual([])
    // One replacement can cause several faults, for instance a wrong check value as well, so the
    // expected message only has to be among them.
    expect(findOutputFaults(file.replace(right, wrong)).join()).toContain(fault)
  },
)

test('a truck without a VIN stays in the list, and one without a number counts as the truck of its module', () => {
  vi.useFakeTimers({ now: at('12:30').epochMilliseconds })
  const [first, second] = log.vehicles
  const listTrucks = (values: Partial<DailyLogVehicle>) => {
    // Both vehicles get the same loggerRemoteId. That is what connects them when the first one has
    // neither a VIN nor a number.
    const known = { loggerRemoteId: 'module', connectionStartTime: at('09:30') }
    const vehicles = [first.clone({ loggerRemoteId: 'module', ...values }), second.clone(known)]
    const dailyLog = log.clone({ vehicles })
    const dailyLogs = { all: [dailyLog], byDate: { [date]: dailyLog } }
    const file = writeOutputFile(
      [buildDailyReport({ date, dailyLog, dailyLogs, comment: '' })],
      true,
    )
    // The events of truck A still have to refer to an existing line of the list, even if A was
    // merged with T200.
    expect(findOutputFaults(file)).toEqual([])
    // Column 0 is the number in the list, and column 1 is the power unit number.
    return readSection(file, 'CMV List:').map(line => line.split(',')[1])
  }
  // T100 can still be told apart by its number, so only the missing VIN is left empty.
  expect(listTrucks({ vehicleVin: null })).toEqual(['T200', 'T100'])
  expect(listTrucks({ vehicleVin: null, vehiclePowerUnitNumber: null })).toEqual(['T200'])
})

test('a truck that was just connected has the miles of its previous connection, not of another truck', () => {
  const [first, second] = log.vehicles
  // The earlier connection has 100141 miles and the VIN that is passed in, while the current one
  // has no miles yet. With another `earlierDate`, the earlier connection is in a log of its own,
  // which is only found in `all`, not in `byDate`.
  const readMiles = (vehicleVin: string | null, earlierDate = date) => {
    const earlier = first.clone({ vehicleVin, currentTotalVehicleMiles: 100141 })
    const current = second.clone({ currentTotalVehicleMiles: null })
    const earlierLog = log.clone({ date: earlierDate, vehicles: [earlier, current] })
    const dailyLog = earlierDate === date ? earlierLog : log.clone({ vehicles: [current] })
    const dailyLogs = { all: [earlierLog, dailyLog], byDate: { [date]: dailyLog } }
    const { header } = buildDailyReport({ date, dailyLog, dailyLogs, comment: '' })
    return header.currentTotalVehicleMiles
  }
  expect(readMiles(second.vehicleVin)).toBe('100141')
  expect(readMiles(second.vehicleVin, '2024-01-15')).toBe('100141')
  // With the VIN of the other truck, the miles have to stay empty rather than be taken from it.
  expect(readMiles(first.vehicleVin)).toBe('')
})

/**
 * Returns the lines between a title and the next line that ends with a colon. This works because a
 * line of data ends with a comma or a check value. The title has to exist: if it is missing,
 * indexOf gives -1 and the result starts at the first line of the file.
 */
const readSection = (file: string, title: string) => {
  const lines = file.split('\r')
  const start = lines.indexOf(title) + 1
  return lines.slice(start, start + lines.slice(start).findIndex(line => line.endsWith(':')))
}

test('several days share their lists of users and trucks, and the events refer to these lists', () => {
  // Each letter of `users` and `vehicles` is one entry, so 'ABA' is a day with three vehicles, the
  // first and third being the same. An event is written as sequence number, time, position of the
  // user and position of the vehicle, both counted from 1 in the lists of that day.
  const createDay = (users: string, vehicles: string, events: string[]) =>
    new DailyReport({
      createdAt: at('12:30'),
      date,
      tzOffset: -360,
      filename: 'file',
      header: new ReportHeader(),
      startTime: at('00:00'),
      endTime: at('23:59'),
      users: [...users].map(email => new ReportUser({ email, accountType: 'D' })),
      vehicles: [...vehicles].map(vin => new ReportVehicle({ vin, powerUnitNumber: vin })),
      eldEvents: events.map(text => {
        // '0002 T08 1 ' ends with a blank, so its vehicleOrder is an empty text and not undefined.
        const [sequenceNo, eventDateTime, userOrder, vehicleOrder] = text.split(' ')
        // The event type 1 puts the events into the ELD Event List, which is read below.
        const event = { sequenceNo, eventDateTime, userOrder, vehicleOrder, eventType: '1' }
        return new ReportEldEvent(event)
      }),
    })
  const older = createDay('CA', 'A', ['0001 T06 2 1'])
  // The newer day is numbered first: A is user 1 and B is user 2. On the older day, C becomes 3,
  // and A, the second user there, stays 1.
  const newer = createDay('AB', 'ABA', ['0004 T09 2 3', '0003 T08 1 2', '0002 T08 1 '])
  const file = writeOutputFile([older, newer])
  expect(readSection(file, 'User List:')).toEqual(['1,D,,,', '2,D,,,', '3,D,,,'])
  expect(readSection(file, 'CMV List:')).toEqual(['1,A,A,', '2,B,B,'])
  const numbers = readSection(file, 'ELD Event List:').map(line => {
    const fields = line.split(',')
    // Field 13 is the user and field 12 the vehicle. For 0004, user 2 is B, and vehicle 3 of the
    // day is A again, which has the number 1 in the file.
    return [fields[0], fields[13], fields[12]].join(' ')
  })
  expect(numbers).toEqual(['0004 2 1', '0003 1 2', '0002 1 1', '0001 1 1'])
})

test('the header says 7 days if the driver may work 60 hours in 7 days', () => {
  vi.useFakeTimers({ now: at('12:30').epochMilliseconds })
  const dailyLog = log.clone({ driver: log.driver.clone({ dutyCycleType: '60/7' }) })
  const dailyLogs = { all: [dailyLog], byDate: { [date]: dailyLog } }
  const { header } = buildDailyReport({ date, dailyLog, dailyLogs, comment: '' })
  expect(header.dutyCycleType).toBe('7')
})

test("the file's name has the last two digits of a license number with hyphens", () => {
  vi.useFakeTimers({ now: at('12:30').epochMilliseconds })
  const floridian = log.clone({ driver: log.driver.clone({ licenseNumber: 'N655-440-61-123-0' }) })
  const dailyLogs = { all: [floridian], byDate: { [date]: floridian } }
  const report = buildDailyReport({ date, dailyLog: floridian, dailyLogs, comment: '' })
  // Without hyphens, the number ends with 30, and the sum of its digits is 37.
  expect(report.filename).toBe('Lee__3037011624-011624014')
})

test('text typed by a driver never shifts a column or makes the check values wrong', () => {
  vi.useFakeTimers({ now: at('12:30').epochMilliseconds })
  // The values contain what could break a line: commas, curly quotes, accented letters, a text
  // that is too long, an unknown duty cycle and a missing license number.
  const odd = log.clone({
    driver: log.driver.clone({
      lastName: 'Müller/#, “Jr”',
      dutyCycleType: 'new',
      licenseNumber: null,
    }),
    shippingInfo: `Łódź, ${'long '.repeat(20)}`,
    vehicles: log.vehicles.map(vehicle => vehicle.clone({ vehicleVin: 'a,b' })),
    eldEvents: [new ELDEvent({ eventType: 1, eventCode: 1, eventDateTime: at('08:00') })],
  })
  const report = buildDailyReport({
    date,
    dailyLog: odd,
    dailyLogs: { all: [odd], byDate: { [date]: odd } },
    comment: '',
  })
  // The name is cut to five letters without accents. In place of the missing license digits there
  // are two underscores, and their sum is 00.
  expect(report.filename).toBe('Mulle__00011624-011624014')
  const lines = writeOutputFile([report], true).split('\r')
  expect(lines[1]).toMatch(/^Muller\/#; "Jr",Ann,ann@example.com,TX,,..$/)
  expect(lines[3]).toMatch(/^T200,a;b,TR1 TR2,..$/)
  // The text is cut to 40 characters: 6 for "Lodz; ", 30 for six times "long " and 4 for the last
  // "long".
  expect(lines[5]).toMatch(/^Lodz; (long ){6}long,0,..$/)
  // The duty cycle 'new' is unknown, and the header has 8 days for it.
  expect(lines[4]).toContain(',8,')
  // Whatever was typed, the lines only contain printable ASCII characters.
  expect(lines.join('')).toMatch(/^[ -~]*$/)
})
