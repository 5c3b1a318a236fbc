type Time = Temporal.ZonedDateTime | Temporal.PlainDateTime

const months = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
]
const weekdays = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday']

const pad = (value: number, length = 2) => String(value).padStart(length, '0')
const toHour12 = (hour: number) => hour % 12 || 12

/** How each token of a pattern is written. All other characters are written as they are. */
const writers: Record<string, (time: Time) => string> = {
  YYYY: time => pad(time.year, 4),
  YY: time => pad(time.year % 100),
  MMMM: time => months[time.month - 1],
  MMM: time => months[time.month - 1].slice(0, 3),
  MM: time => pad(time.month),
  M: time => String(time.month),
  DD: time => pad(time.day),
  D: time => String(time.day),
  dddd: time => weekdays[time.dayOfWeek - 1],
  HH: time => pad(time.hour),
  hh: time => pad(toHour12(time.hour)),
  h: time => String(toHour12(time.hour)),
  mm: time => pad(time.minute),
  ss: time => pad(time.second),
  A: time => (time.hour < 12 ? 'AM' : 'PM'),
  a: time => (time.hour < 12 ? 'am' : 'pm'),
  Z: time => ('offset' in time ? time.offset : '+00:00'),
  z: time => ('offset' in time ? getZoneAbbreviation(time) : 'UTC'),
}

const number = (field: string) => `(?<${field}>\\d{1,2})`

/** The regular expression that reads each token of a pattern. */
const fieldsByToken: Record<string, string> = {
  YYYY: '(?<year>\\d{4})',
  YY: '(?<year>\\d\\d)',
  MMMM: '(?<monthName>[a-z]{3,})',
  MMM: '(?<monthName>[a-z]{3,})',
  MM: number('month'),
  M: number('month'),
  DD: number('day'),
  D: number('day'),
  dddd: '[a-z]+',
  HH: number('hour'),
  hh: number('hour'),
  h: number('hour'),
  mm: number('minute'),
  ss: number('second'),
  A: '(?<half>[ap])',
  a: '(?<half>[ap])',
  Z: '(?<offset>[+-]\\d\\d:?\\d\\d|Z)',
  z: '[a-z]+',
}

const readers = new Map<string, RegExp>()

const tokens = /YYYY|YY|MMMM|MMM|MM|M|DD|D|dddd|HH|hh|h|mm|ss|A|a|Z|z/g

/** Formats a time with a pattern such as "h:mm A MMM D, YYYY". */
export function formatPattern(time: Time, pattern: string) {
  return pattern.replace(tokens, token => writers[token](time))
}

/**
 * Reads a text written with a pattern as a time in this zone. An offset in the text determines the
 * instant. Missing parts are taken from today's date and midnight. Returns null if not even the
 * start of the text matches.
 */
export function parsePattern(text: string, pattern: string, timezone = 'UTC') {
  const fields = getReader(pattern).exec(text)?.groups
  if (!fields) return null
  const { year, month, monthName, day, hour, minute, second, half, offset } = fields
  const today = Temporal.Now.plainDateISO(timezone)
  const hasDate = Boolean(year || month || monthName || day)
  const time = Temporal.PlainDateTime.from({
    year: year ? Number(year) + (year.length < 3 ? 2000 : 0) : today.year,
    month: Math.max(1, monthName ? getMonth(monthName) : Number(month ?? today.month)),
    day: Math.max(1, Number(day ?? (hasDate ? 1 : today.day))),
    hour: half ? (Number(hour) % 12) + (/p/i.test(half) ? 12 : 0) : Number(hour ?? 0),
    minute: Number(minute ?? 0),
    second: Number(second ?? 0),
  })
  return offset
    ? Temporal.Instant.from(`${time}${offset}`).toZonedDateTimeISO(timezone)
    : time.toZonedDateTime(timezone)
}

function getReader(pattern: string) {
  let reader = readers.get(pattern)
  if (!reader) {
    const fields = (pattern.match(tokens) ?? []).map(token => fieldsByToken[token])
    const source = fields.reduceRight((rest, field) => `${field}(?:.*?${rest})?`, '')
    reader = new RegExp(`^\\s*${source}`, 'i')
    readers.set(pattern, reader)
  }
  return reader
}

const getMonth = (name: string) =>
  months.findIndex(month => month.slice(0, 3).toLowerCase() === name.slice(0, 3).toLowerCase()) + 1

function getZoneAbbreviation({ epochMilliseconds, offset, timeZoneId }: Temporal.ZonedDateTime) {
  let format = zoneFormats.get(timeZoneId)
  if (!format) {
    format = new Intl.DateTimeFormat('en-US', { timeZone: timeZoneId, timeZoneName: 'short' })
    zoneFormats.set(timeZoneId, format)
  }
  const parts = format.formatToParts(epochMilliseconds)
  const name = parts.find(part => part.type === 'timeZoneName')?.value ?? timeZoneId
  return name.startsWith('GMT') ? (unnamedZones[offset] ?? name) : name
}

// Creating a formatter takes milliseconds.
const zoneFormats = new Map<string, Intl.DateTimeFormat>()

/** Abbreviations by offset, for zones that have none in US English. */
const unnamedZones: Readonly<Record<string, string>> = {
  '-11:00': 'SST',
  '-07:00': 'MST',
  '-03:30': 'NST',
  '-02:30': 'NDT',
}
