/*
 * Checks the text of an ELD output file against tables of expected fields and collects a message
 * for each fault it finds. Reading runs once from top to bottom: titles and lines advance a shared
 * index, and each line adds its check value to a sum that the last line has to match. A fault
 * doesn't stop the reading, so one file can yield many messages. Afterwards, the parsed lines are
 * compared with each other: their order, codes, references and event check values.
 */
import { VIN } from 'app/models/vehicle/VIN'

// 49 CFR part 395, subpart B, appendix A describes the lines of the file in 4.8.2.1, the values of
// fields in section 7, and the check values in 4.4.5.

type Format = RegExp | ((text: string) => boolean)
/** The fields of a line, in order. The check value follows them. */
type Fields = Readonly<Record<string, Format>>
type Values = Readonly<Record<string, string>>

/**
 * The number counts from 1, as in the messages. The values are the raw texts by field name.
 */
interface Line {
  number: number
  values: Values
}

const name = /^.{2,30}$/
const username = /^.{4,60}$/
const powerUnitNumber = /^.{1,10}$/
const vin = (text: string) => text === '' || new VIN(text).isValid
const trailers = /^.{0,32}$/
const shipping = /^.{0,40}$/
const comment = /^.{0,60}$/
/**
 * The order is month, day, year, so 10 March 2024 is "031024". `getMoment` rearranges this before
 * it compares.
 */
const date = /^(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])\d\d$/
const time = /^([01]\d|2[0-3])([0-5]\d){2}$/
/**
 * One or two decimals pass here, because the right number depends on the event's code, which
 * `checkCodes` looks at.
 */
const latitude = /^([XME]|-?([0-8]?\d\.\d\d?|90\.00?))$/
const longitude = /^([XME]|-?(\d?\d|1[0-7]\d)\.\d\d?|180\.00?)$/
const totalMiles = /^\d{1,7}$/
const totalHours = /^\d{1,5}\.\d$/
/**
 * Allows 0 to 99 without a leading zero.
 */
const order = /^[1-9]?\d$/
const flag = /^[01]$/
const checkValue = /^[\dA-F]{2}$/
/** Allows an empty value, for events that were recorded without a truck. */
const optional =
  (format: RegExp): Format =>
  text =>
    text === '' || format.test(text)

/**
 * The entries stand in the order of the lines below the first title, and the keys in the order of
 * the fields. `checkEvents` looks up the names and the username of the first line by these keys.
 */
const header: readonly Fields[] = [
  {
    'last name': name,
    'first name': name,
    username,
    state: /^[A-Z]{2}$/,
    'licence number': /^[A-Za-z\d]{1,20}$/,
  },
  {
    'last name': optional(name),
    'first name': optional(name),
    username: optional(username),
  },
  { 'power unit number': optional(powerUnitNumber), vin, trailers },
  {
    'USDOT number': /^\d{1,9}$/,
    carrier: /^.{4,120}$/,
    'multiday basis': /^[78]$/,
    'start of the day': time,
    'time zone': /^(0[4-9]|1[01])$/,
  },
  { shipping, exemption: /^[E0]$/ },
  {
    date,
    time,
    latitude,
    longitude,
    miles: optional(totalMiles),
    hours: optional(totalHours),
  },
  {
    'registration id': /^[A-Za-z\d]{4}$/,
    identifier: /^[A-Za-z\d]{6}$/,
    // Only the provider can create this.
    authentication: /^([A-Za-z\d]{16,32})?$/,
    comment,
  },
]

const sequenceId = /^[\dA-F]{1,4}$/
const event = { 'sequence id': sequenceId, code: /^\d$/, date, time }
const totals = { miles: optional(totalMiles), hours: optional(totalHours) }
/**
 * Events of drivers and unidentified events both begin with these fields, so a change here shifts
 * the columns of both sections.
 */
const status = {
  'sequence id': sequenceId,
  'record status': /^[1-4]$/,
  'record origin': /^[1-4]$/,
  type: /^[1-3]$/,
  code: /^\d$/,
  date,
  time,
  miles: optional(/^\d{1,4}$/),
  hours: optional(/^\d?\d\.\d$/),
  latitude,
  longitude,
  'distance since the last position': /^[0-6]$/,
  vehicle: order,
}

/**
 * The sections are read in the order of these entries, and the spreads put shared fields in their
 * place among the others. Reordering anything here changes which text gets which name.
 */
const sections = {
  users: { title: 'User List:', fields: { order, account: /^[DS]$/, last: name, first: name } },
  vehicles: { title: 'CMV List:', fields: { order, 'power unit number': powerUnitNumber, vin } },
  events: {
    title: 'ELD Event List:',
    fields: { ...status, user: order, malfunction: flag, diagnostic: flag, check: checkValue },
  },
  annotations: {
    title: 'ELD Event Annotations or Comments:',
    fields: {
      'sequence id': sequenceId,
      username,
      comment,
      date,
      time,
      location: optional(/^.{5,60}$/),
    },
  },
  certifications: {
    title: "Driver's Certification/Recertification Actions:",
    fields: { ...event, 'certified date': date, vehicle: order },
  },
  malfunctions: {
    title: 'Malfunctions and Data Diagnostic Events:',
    fields: {
      'sequence id': sequenceId,
      code: /^\d$/,
      condition: /^[PETLRSO1-6]$/,
      date,
      time,
      ...totals,
      vehicle: order,
    },
  },
  logins: {
    title: 'ELD Login/Logout Report:',
    fields: { 'sequence id': sequenceId, code: /^\d$/, username, date, time, ...totals },
  },
  engine: {
    title: 'CMV Engine Power-Up and Shut Down Activity:',
    fields: {
      ...event,
      miles: totalMiles,
      hours: totalHours,
      latitude,
      longitude,
      'power unit number': powerUnitNumber,
      vin,
      trailers,
      shipping,
    },
  },
  unidentified: {
    title: 'Unidentified Driver Profile Records:',
    fields: { ...status, malfunction: flag, check: checkValue },
  },
} satisfies Readonly<Record<string, { title: string; fields: Fields }>>

type SectionName = keyof typeof sections

/**
 * Each character is an allowed code, so type 3 accepts 0, 1 and 2.
 */
const codesByType: Readonly<Record<string, string>> = { 1: '1234', 2: '12', 3: '012' }

/**
 * Reads a finished ELD output file as the law prescribes it. Returns what is wrong in which line.
 * This function is independent of the code that writes such files.
 */
export function findOutputFaults(file: string): readonly string[] {
  const faults: string[] = []
  const lines = file.split('\r')
  // Counts the lines read so far. It is both the number of the latest line and the position of the
  // next one in `lines`.
  let index = 0
  let sum = 0
  const report = (number: number, fault: string) =>
    faults.push(`line ${number}, "${lines[number - 1]}": ${fault}`)

  const readTitle = (title: string) => {
    index++
    if (lines[index - 1] !== title) report(index, `should be the title "${title}"`)
  }

  const readLine = (fields: Fields): Line => {
    const number = ++index
    const text = lines[number - 1] ?? ''
    // The check value stands after the last comma and covers the text before it.
    const end = text.lastIndexOf(',')
    const check = text.slice(end + 1)
    if (check !== getLineCheck(text.slice(0, end))) report(number, 'has another check value')
    // Adds the value that the file states, even if it is wrong, so the check at the end matches
    // the stated values. An unreadable value counts as 0, or else the sum would become NaN.
    sum += Number.parseInt(check, 16) || 0
    if (!/^[ -~]*$/.test(text)) report(number, 'is not plain ASCII')
    const texts = text.slice(0, end).split(',')
    const names = Object.keys(fields)
    if (texts.length !== names.length) {
      report(number, `has ${texts.length} fields in place of ${names.length}`)
    }
    // Missing fields become empty texts, so the later checks can read every field of a line that
    // was reported as too short.
    const values = Object.fromEntries(names.map((name, place) => [name, texts[place] ?? '']))
    for (const [name, format] of Object.entries(fields)) {
      const isRight =
        typeof format === 'function' ? format(values[name]) : format.test(values[name])
      if (isRight) continue
      report(number, values[name] ? `${name} can't be "${values[name]}"` : `${name} is missing`)
    }
    return { number, values }
  }

  readTitle('ELD File Header Segment:')
  // Reads all header lines in order, but keeps only the first, which describes the driver.
  const [driver] = header.map(readLine)
  const read = {} as Record<SectionName, readonly Line[]>
  for (const [name, { title, fields }] of Object.entries(sections)) {
    readTitle(title)
    // Stays empty if the next title follows directly, which is allowed for every section.
    const found: Line[] = []
    // Titles have no comma, but all other lines have one.
    while (lines[index]?.includes(',')) found.push(readLine(fields))
    read[name as SectionName] = found
  }
  readTitle('End of File:')
  // The index hasn't moved past this line yet, so the message needs one more.
  if (lines[index] !== getFileCheck(sum)) report(index + 1, `should be ${getFileCheck(sum)}`)
  // The file has to end with a carriage return. Splitting then leaves one empty text after the
  // check value, and nothing else may follow.
  if (lines.length !== index + 2 || lines.at(-1)) report(index + 2, 'should be the end')

  checkOrder(read, report)
  checkCodes(read, report)
  checkReferences(read, report)
  checkEvents(read, driver.values, report)
  return faults
}

type Sections = Readonly<Record<SectionName, readonly Line[]>>
type Report = (number: number, fault: string) => void

/**
 * Users and vehicles are numbered from 1 without gaps. The lines of the other sections run from
 * the newest to the oldest, and equal times may stand in any order.
 */
function checkOrder({ users, vehicles, ...events }: Sections, report: Report) {
  for (const list of [users, vehicles]) {
    list.forEach(({ number, values }, index) => {
      if (values.order !== String(index + 1)) report(number, `should have the number ${index + 1}`)
    })
  }
  for (const list of Object.values(events)) {
    list.forEach(({ number, values }, index) => {
      const newer = list[index - 1]
      // "031024" and "120000" become "240310120000". Without the year in front, December 2023
      // would count as later than January 2024.
      if (newer && getMoment(newer.values) < getMoment(values)) report(number, 'stands below older')
    })
  }
}

/** Returns a text that sorts by time. */
const getMoment = ({ date, time }: Values) => date.slice(4) + date.slice(0, 4) + time

function checkCodes(sections: Sections, report: Report) {
  const { events, unidentified, certifications, malfunctions, logins, engine } = sections
  // Only malfunction lines have a condition. If it is empty, it has been reported as missing, and
  // the code can't be judged without it.
  const check = (line: Line, codes: string) => {
    if (line.values.condition !== '' && !codes.includes(line.values.code))
      report(line.number, 'has the code of another event')
  }
  for (const line of [...events, ...unidentified]) check(line, codesByType[line.values.type] ?? '')
  for (const line of certifications) check(line, '123456789')
  // A letter as condition goes with code 1 or 2, a digit with 3 or 4.
  for (const line of malfunctions) check(line, /[A-Z]/.test(line.values.condition) ? '12' : '34')
  for (const line of logins) check(line, '12')
  for (const line of engine) check(line, '1234')

  // The codes of these events say how precise the position is.
  const intermediate = [...events, ...unidentified].filter(({ values }) => values.type === '2')
  for (const { number, values } of [...intermediate, ...engine]) {
    // With code 2 or 4, "41.9" is right and "41.88" is too exact. With 1 or 3, it is the other way
    // round. A letter in place of a position has no fraction and is skipped.
    const decimals = '24'.includes(values.code) ? 1 : 2
    for (const degrees of [values.latitude, values.longitude]) {
      const [, fraction] = degrees.split('.')
      if (fraction && fraction.length !== decimals) report(number, `${degrees} is not as exact`)
    }
  }
}

function checkReferences({ users, vehicles, ...sections }: Sections, report: Report) {
  const listed = { user: getNumbers(users), vehicle: getNumbers(vehicles) }
  // A driver who hasn't driven has no truck to refer to.
  if (vehicles.length === 0) listed.vehicle.add('1')
  for (const { number, values } of Object.values(sections).flat()) {
    for (const list of ['user', 'vehicle'] as const) {
      // Sections without such a field pass. Unidentified events, for example, name a vehicle but
      // no user.
      const isKnown = !(list in values) || listed[list].has(values[list])
      if (!isKnown) report(number, `there is no ${list} ${values[list]}`)
    }
  }
  const events = new Set(sections.events.map(getKey))
  for (const line of sections.annotations) {
    if (!events.has(getKey(line))) report(line.number, 'there is no such event')
  }
}

const getNumbers = (lines: readonly Line[]) => new Set(lines.map(({ values }) => values.order))

/**
 * Annotations repeat these three fields of their event, and only together do they identify it
 * here.
 */
const getKey = ({ values }: Line) => [values['sequence id'], values.date, values.time].join()

/** Compares the events with their check values, if the file says who recorded them. */
function checkEvents(
  { users, vehicles, events, annotations }: Sections,
  driver: Values,
  report: Report,
) {
  const usernames = new Map(annotations.map(line => [getKey(line), line.values.username]))
  const drivers = users.filter(
    ({ values }) =>
      values.account === 'D' &&
      values.last === driver['last name'] &&
      values.first === driver['first name'],
  )
  if (drivers.length === 0) report(users[0]?.number ?? 1, 'the driver is not among the users')
  const trucks = new Map(
    vehicles.map(({ values }) => [values.order, values['power unit number']] as const),
  )
  for (const line of events) {
    const { number, values } = line
    const isOwn = drivers.length === 1 && drivers[0].values.order === values.user
    // An annotation names the user directly. Otherwise, the header's username applies, but only if
    // exactly one listed driver has the header's name; with two namesakes, the event is skipped.
    const username = usernames.get(getKey(line)) ?? (isOwn ? driver.username : undefined)
    if (username === undefined) continue
    const { type, code, date, time, miles, hours, latitude, longitude } = values
    const texts = [type, code, date, time, miles, hours, latitude, longitude, username]
    const truck = trucks.get(values.vehicle) ?? ''
    // An event without a truck refers to the nearest one, but has no readings.
    const possible = miles || hours ? [truck] : [truck, '']
    // Without miles and hours, the value may be calculated with or without the truck's number. The
    // message names only the first variant.
    const expected = possible.map(truck => getEventCheck([...texts, truck].join('')))
    if (!expected.includes(values.check)) report(number, `should have the value ${expected[0]}`)
  }
}

/**
 * For "1A", the sum is 18, or 0x12. Three shifts make it 0x90, and the XOR results in "53".
 */
const getEventCheck = (text: string) => toHex(rotate(addUp(text)) ^ 0xc3, 2)
/**
 * Differs from the event's check only in the constant: "1A" results in "06", with the zero that
 * `toHex` adds.
 */
const getLineCheck = (text: string) => toHex(rotate(addUp(text)) ^ 0x96, 2)
/**
 * Both bytes are rotated separately: a sum of 0x0412 becomes 0x2090 and results in "B60C". Higher
 * bits are dropped.
 */
const getFileCheck = (sum: number) => toHex(((rotate(sum >> 8) << 8) | rotate(sum)) ^ 0x969c, 4)

/** Adds up the values of all characters: from 1 for "1", 17 for "A" and 49 for "a". */
function addUp(text: string) {
  // Characters outside these lists, such as "0", spaces, commas and points, add nothing.
  const starts = [
    ['123456789', 1],
    ['ABCDEFGHIJKLMNOPQRSTUVWXYZ', 17],
    ['abcdefghijklmnopqrstuvwxyz', 49],
  ] as const
  let sum = 0
  for (const character of text) {
    for (const [characters, start] of starts) {
      const place = characters.indexOf(character)
      if (place >= 0) sum += start + place
    }
  }
  return sum
}

/** Returns the lowest byte after three circular shifts to the left. */
function rotate(value: number) {
  let byte = value & 0xff
  // The bit that leaves at the top comes back at the bottom: 0x81 becomes 0x03, then 0x06, then
  // 0x0C.
  for (let shift = 0; shift < 3; shift++) byte = ((byte << 1) & 0xff) | (byte >> 7)
  return byte
}

const toHex = (value: number, digits: number) =>
  value.toString(16).toUpperCase().padStart(digits, '0')
