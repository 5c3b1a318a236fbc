import { SqliteDatabase } from 'app/core/database'
import { describeError } from 'app/core/errors'
import { headingToCardinal } from 'app/core/format'
import { getLogger } from 'app/core/logging'
import type { Box } from 'app/core/sphere'
import { toSearch } from 'app/core/toSearch'
import { withoutAccents } from 'app/core/withoutAccents'
import { foldToAscii } from 'app/models/forms/validators'
import { GeoLocation } from 'app/models/GeoLocation'
import { bundledFiles } from 'app/platform/bundledFiles'
import { splitPlace } from './splitPlace'

type Closest = [place: GeoLocation, miles: number, heading: number]

export interface Town {
  name: string
  state: string
  latitude: number
  longitude: number
  population: number
}

const earth: Box = { south: -90, west: -180, north: 90, east: 180 }

const logger = getLogger('app.services.geodb')

const servedVersion = 1
const maxLength = 60
const maxTowns = 20

/** The only towns whose names are shortened in addresses. Without spaces, as in `listTownNames`. */
const fullNames: Readonly<Record<string, string>> = {
  newyork: 'newyorkcity',
  quebec: 'quebeccity',
  washington: 'washingtondc',
}

/** Looks up places by name, and describes positions by the nearest place. */
export class GeoDatabase {
  private db?: Promise<SqliteDatabase | null>

  /** `name` is a database file that is bundled with the app. */
  constructor(readonly name: string) {}

  /**
   * Starts opening the file without waiting for it. Searches wait until the file is open. The first
   * screen only needs a place if a drive ended while the app was closed.
   */
  initialize() {
    this.db = open(this.name)
  }

  /** Returns a description such as "6mi N TX Austin", or the coordinates if no place is known. */
  async findGeoLocation(latitude: number, longitude: number) {
    const closest = await this.findClosest(latitude, longitude)
    if (closest.length === 0) return `${latitude} ${longitude}`
    const [place, miles, heading] = closest
    const direction = miles > 1 ? `${Math.floor(miles)}mi ${headingToCardinal(heading)} ` : ''
    // Forms with a location and the ELD output file only accept ASCII characters.
    const name = withoutAccents(foldToAscii(place.name) as string)
    return `${direction}${place.state} ${name}`.slice(0, maxLength)
  }

  /** Returns the nearest place, its distance in miles, and the heading from it to the position. */
  async findClosest(latitude: number, longitude: number): Promise<Closest | []> {
    if (!(await this.db)) return []
    let halfHeight = 0.25
    // Makes the box about square on the ground.
    let halfWidth = halfHeight / Math.abs(Math.cos((latitude * Math.PI) / 180))
    do {
      const places = await this.findNearby(latitude, longitude, halfHeight, halfWidth)
      const closest = pickClosest(places, latitude, longitude)
      if (closest && closest[1] <= getRadius(latitude, halfWidth)) return closest
      halfHeight *= 2
      halfWidth *= 2
    } while (halfWidth < 180)
    logger.debug(`failed to find anything close to ${latitude} ${longitude}`)
    return []
  }

  /**
   * Returns the towns that a partly typed text may mean, such as "st louis" or "Portland Oregon". For
   * an address, returns its town.
   */
  async findTowns(text: string): Promise<readonly Town[]> {
    const search = toSearch(text)
    const [address, [state = '', otherState = state]] = splitPlace(text)
    const name = toSearch(address)
    const db = await this.db
    if (!db || !search) return []
    let { rows } = await db.executeSql<Town>(townSql, [search, name, state, otherState])
    // An address has a number, a comma or a state. "Distribution center" doesn't mean the town of
    // Center.
    if (rows.length === 0 && (name !== search || /[\d,]/.test(text))) {
      const names = JSON.stringify(listTownNames(address))
      rows = (await db.executeSql<Town>(addressSql, [state, otherState, names, name])).rows
    }
    // Two towns with the same name and state would look the same in the list.
    const isFirst = ({ name, state }: Town, index: number) =>
      rows.findIndex(town => town.name === name && town.state === state) === index
    return rows.filter(isFirst).slice(0, maxTowns)
  }

  /** Returns the largest towns in the box, largest first. City districts are left out. */
  async findLargeTowns(count: number, { south, north, west, east }: Box = earth) {
    const db = await this.db
    const result = await db?.executeSql<Town>(largeSql, [south, north, west, east, count])
    return result?.rows ?? []
  }

  /** Returns up to ten places in the box, those nearest to its center. */
  async findNearby(latitude: number, longitude: number, halfHeight: number, halfWidth: number) {
    const db = await this.db
    const result = await db?.executeSql(nearbySql, [
      latitude - halfHeight,
      latitude + halfHeight,
      longitude - halfWidth,
      longitude + halfWidth,
      latitude,
      longitude,
      halfHeight / halfWidth,
    ])
    return result?.rows.map(row => GeoLocation.fromRow(row)) ?? []
  }
}

// An exact name comes first, however large the other towns are, and "Bronx" also means "The Bronx".
// Names that start with the text come next. Names that have it as a later word, or that only match
// without spaces, come last.
const townSql = `WITH reading AS (
    SELECT column1 AS text, replace(column1, ' ', '') AS letters, column2 AS state
    FROM (VALUES (@text, NULL), (@name, @state), (@name, @otherState))
  ), town AS (SELECT *, coalesce(search, lower(name)) AS words FROM geo)
  SELECT DISTINCT name, town.state, latitude, longitude, population
  FROM town JOIN reading ON town.state = coalesce(reading.state, town.state)
    AND (' ' || words LIKE '% ' || text || '%' OR replace(words, ' ', '') LIKE letters || '%')
  ORDER BY words IN (text, 'the ' || text) DESC, words LIKE text || '%' DESC, population DESC
  LIMIT 40`

// `@names` is a JSON array. Its first names are the most likely ones. They match with and without
// spaces, but California has both Green Acres and Greenacres, so the same spelling comes first.
const addressSql = `WITH town AS (SELECT *, coalesce(search, lower(name)) AS words FROM geo)
  SELECT name, state, latitude, longitude, population FROM town
  WHERE (@state = '' OR state IN (@state, @otherState))
    AND replace(words, ' ', '') IN (SELECT value FROM json_each(@names))
  ORDER BY instr(@names, '"' || replace(words, ' ', '') || '"'),
    instr(@address, words) = 0, population DESC
  LIMIT 40`

const largeSql = `SELECT name, state, latitude, longitude, population FROM geo
  WHERE latitude BETWEEN @south AND @north AND longitude BETWEEN @west AND @east AND NOT isDistrict
  ORDER BY population DESC LIMIT @count`

// In a city, the box can hold hundreds of places. Distances on a flat map are exact enough to pick
// the nearest ones.
const nearbySql = `SELECT * FROM geo
  WHERE latitude BETWEEN @south AND @north AND longitude BETWEEN @west AND @east
  ORDER BY (latitude - @latitude) * (latitude - @latitude)
    + (longitude - @longitude) * (longitude - @longitude) * @shrink * @shrink
  LIMIT 10`

async function open(name: string) {
  try {
    const db = await SqliteDatabase.openCopy(await bundledFiles.read(name))
    const result = await db.executeSql<{ version: number; timestamp: number }>(
      'SELECT version, timestamp FROM meta LIMIT 1',
    )
    const { version, timestamp } = result.one()
    if (Number(version) === servedVersion) {
      logger.debug(`loaded geo.db ${new Date(timestamp).toISOString()}`)
      return db
    }
    logger.debug(`unknown geo.db version ${version}`)
    await db.close()
  } catch (error) {
    logger.debug(`failed to find version in ${name} (${describeError(error)})`)
  }
  return null
}

/**
 * Returns the names that the town of an address may have, without spaces: all endings of the text
 * after the last comma. The longest comes first, because "East Orange" isn't Orange. Addresses also
 * say "Bronx" for The Bronx, and "Sudbury" for Greater Sudbury.
 */
function listTownNames(address: string) {
  const words = address.split(',').at(-1)!.trim().split(/\s+/)
  return words.flatMap((_, index) => {
    const name = toSearch(words.slice(index).join(' ')).replaceAll(' ', '')
    return [name, `the${name}`, `greater${name}`, fullNames[name] ?? name]
  })
}

function pickClosest(places: GeoLocation[], latitude: number, longitude: number) {
  let closest: GeoLocation | undefined
  let miles = Number.POSITIVE_INFINITY
  for (const place of places) {
    const distance = place.distanceTo(latitude, longitude)
    if (distance < miles) [closest, miles] = [place, distance]
  }
  return closest && ([closest, miles, closest.headingTo(latitude, longitude)] satisfies Closest)
}

/**
 * Returns the distance in miles from the center of the box to its edge. A place in a corner of the
 * box is farther away, so one outside the box may be nearer.
 */
function getRadius(latitude: number, halfWidth: number) {
  if (Math.abs(latitude) >= 60) return 9999
  return new GeoLocation({ latitude, longitude: 0 }).distanceTo(latitude, halfWidth)
}
