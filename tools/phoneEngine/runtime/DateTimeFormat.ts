/*
 * Replaces Intl.DateTimeFormat with one that imitates a phone's output. The constructor turns the
 * options into a skeleton of pattern letters, for which the host opens a format and returns its ID
 * and pattern. Formatting passes that ID back to the host. The PHONE variable selects Apple's or
 * Android's way, which differ in the skeleton and in how text is split into parts.
 */
import { host } from './host'

// Android and iOS create their formats from a skeleton, with the same library as here. See
// lib/Platform/Intl in the engine's sources: java/…/PlatformDateTimeFormatterICU.java and
// PlatformIntlApple.mm.

const isApple = host.env('PHONE') === 'ios'
/**
 * How often a field's letter is repeated: a short month is MMM, a long one MMMM and a narrow one
 * MMMMM.
 */
const sizes = { '2-digit': 2, numeric: 1, short: 3, long: 4, narrow: 5 }
/**
 * The order of the keys matters, because writeSkeleton joins the letters in this order.
 */
const letters: Record<string, string> = isApple
  ? { era: 'G', year: 'y', month: 'M', weekday: 'E', day: 'd', hour: 'H', minute: 'm', second: 's' }
  : { weekday: 'E', era: 'G', year: 'y', month: 'M', day: 'd', hour: 'k', minute: 'm', second: 's' }
const zoneNames: Record<string, string> = {
  short: 'z',
  long: 'zzzz',
  shortOffset: 'O',
  longOffset: 'OOOO',
  shortGeneric: 'v',
  longGeneric: 'vvvv',
}
const types: Record<string, string> = {
  G: 'era',
  y: 'year',
  M: 'month',
  L: 'month',
  E: 'weekday',
  d: 'day',
  a: 'dayPeriod',
  h: 'hour',
  H: 'hour',
  k: 'hour',
  K: 'hour',
  m: 'minute',
  s: 'second',
  z: 'timeZoneName',
  v: 'timeZoneName',
  O: 'timeZoneName',
}
/** The letter of each field, by the field's number in the library. */
const fieldLetters = 'GyMdkHmsSEDFwWahKzYeugAZvcLQqVUOXxrbB'

type Options = Record<string, string | undefined>
type Part = { type: string; value: string }

class DateTimeFormat {
  private readonly id: number
  private readonly pattern: string
  private readonly options: object

  constructor(locales?: string | string[], given: Intl.DateTimeFormatOptions = {}) {
    if (given.dateStyle || given.timeStyle) throw new Error('a style is not imitated here')
    const timeZone = host.timeZone(given.timeZone ?? process.env.TZ)
    if (!timeZone) throw new RangeError(`Invalid time zone: ${given.timeZone}`)

    const options = readOptions(given as Options)
    // Only the first locale counts. `de-DE-u-hc-h23` gives the locale `de-DE` and the extension
    // `hc-h23`, which is read for the hour cycle alone.
    const [locale, extension = ''] = ([locales].flat()[0] ?? 'en-US').split('-u-')
    // hour12 wins over hourCycle, which wins over the locale's extension. Without any of them it
    // is h12, whatever the locale.
    const hourCycle =
      given.hour12 === undefined
        ? (given.hourCycle ?? /hc-(h\d\d)/.exec(extension)?.[1] ?? 'h12')
        : given.hour12
          ? 'h12'
          : 'h23'
    ;[this.id, this.pattern] = host.dateOpen(locale, writeSkeleton(options, hourCycle), timeZone)
    // hour12 comes from comparing strings: h11 and h12 sort before h2, while h23 and h24 sort
    // after it. Both hour settings are reported only if an hour was requested.
    this.options = {
      locale,
      numberingSystem: 'latn',
      ...options,
      calendar: given.calendar ?? 'gregory',
      timeZone,
      ...(options.hour && { hourCycle, hour12: hourCycle < 'h2' }),
    }
  }

  static supportedLocalesOf = (locales: string | string[]) => [locales].flat()

  resolvedOptions = () => ({ ...this.options })

  /**
   * An arrow function keeps its `this`, so the method can be passed on alone, as the standard's
   * bound format can.
   */
  format = (time?: Date | number) => host.dateFormat(this.id, toMs(time))[0]

  formatToParts(time?: Date | number) {
    const [text, ...places] = host.dateFormat(this.id, toMs(time))
    return isApple ? splitAsApple(text, this.pattern) : splitByFields(text, places)
  }
}

const toMs = (time: Date | number = Date.now()) => Number(time)

/**
 * If no date or time field is requested, year, month and day are added. An era or a zone name
 * alone doesn't count as one: `{ timeZoneName: 'short' }` still gets a numeric date.
 */
function readOptions(given: Options): Options {
  const names = [...Object.keys(letters), 'timeZoneName'].filter(name => given[name])
  const options = Object.fromEntries(names.map(name => [name, given[name]]))
  return names.some(name => name !== 'era' && name !== 'timeZoneName')
    ? options
    : { ...options, year: 'numeric', month: 'numeric', day: 'numeric' }
}

/**
 * For example, a numeric year, short month, numeric day and two-digit hour give `yyyyMMMdhh` with
 * h12. With h23, the hour is `kk` for Android and `HH` for Apple. The zone's letters go last for
 * Android and first for Apple.
 */
function writeSkeleton(options: Options, hourCycle: string) {
  const fields = Object.entries(letters).map(([name, letter]) => {
    const size = options[name] as keyof typeof sizes | undefined
    if (!size) return ''
    const is12 = name === 'hour' && (hourCycle === 'h12' || hourCycle === 'h11')
    const isYear = name === 'year' && size === 'numeric'
    return (is12 ? 'h' : letter).repeat(isYear ? 4 : sizes[size])
  })
  const zone = zoneNames[options.timeZoneName ?? ''] ?? ''
  return isApple ? zone + fields.join('') : fields.join('') + zone
}

/**
 * The places come in threes: kind, start and end. Text between fields becomes a literal. For "May
 * 5" with 2, 0, 3, 3, 4, 5, the letters M and d give month "May", literal " " and day "5".
 */
function splitByFields(text: string, places: number[]) {
  const parts: Part[] = []
  let end = 0
  const add = (type: string, to: number) => {
    if (to > end) parts.push({ type, value: text.slice(end, to) })
    end = to
  }
  for (let i = 0; i < places.length; i += 3) {
    add('literal', places[i + 1])
    add(types[fieldLetters[places[i]]] ?? 'literal', places[i + 2])
  }
  add('literal', text.length)
  return parts
}

/** Like Apple, uses the n-th letter of the shortened pattern for the n-th part of the text. */
function splitAsApple(text: string, pattern: string) {
  // `MMM d, yyyy` becomes `M d, y`, so that each letter or separator has one index. In "May 5,
  // 2024", "May" is part 0, "5" is part 2 and "2024" is part 5, which find M, d and y.
  const short = pattern.replace(/(.)\1+/gs, '$1')
  // The end of the full pattern stays behind the short one, here giving `M d, y yyyy`, so an index
  // beyond the short pattern can still find a letter.
  const typeAt = (n: number) => types[(short + pattern.slice(short.length))[n]] ?? 'literal'
  const parts: Part[] = []
  let part = ''
  let n = 0
  for (const character of text) {
    if (/[\p{L}\p{M}\p{N}]/u.test(character)) {
      part += character
      continue
    }
    if (part) parts.push({ type: typeAt(n++), value: part })
    part = ''
    parts.push({ type: 'literal', value: character })
    n++
  }
  parts.push({ type: typeAt(n), value: part })
  return parts
}

Object.defineProperty(Intl, 'DateTimeFormat', {
  value: DateTimeFormat,
  writable: true,
  configurable: true,
})
