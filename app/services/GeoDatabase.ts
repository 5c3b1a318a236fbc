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

/** The places by which positions are described. */
export class GeoDatabase {
  private db?: Promise<SqliteDatabase | null>

  /** The name is that of a file that comes with the application. */
  constructor(readonly name: string) {}

  /** Only begins to open the file: nothing on the first screen needs a place, and searches wait. */
  initialize() {
    this.db = open(this.name)
  }

  /** Such as "6mi N TX Austin"; the position itself when no place is known. */
  async findGeoLocation(latitude: number, longitude: number) {
    const closest = await this.findClosest(latitude, longitude)
    if (closest.length === 0) return `${latitude} ${longitude}`
    const [place, miles, heading] = closest
    const way = miles > 1 ? `${Math.floor(miles)}mi ${headingToCardinal(heading)} ` : ''
    // Every form with a location refuses other letters, and so does the law's output file.
    const name = withoutAccents(foldToAscii(place.name) as string)
    return `${way}${place.state} ${name}`.slice(0, maxLength)
  }

  /** The nearest place, its distance, and the heading from there to the position. */
  async findClosest(latitude: number, longitude: number): Promise<Closest | []> {
    if (!(await this.db)) return []
    let halfHeight = 0.25
    // About square on the ground.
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

  /** Those that the text may mean, as it is typed: "st louis", "Springfield, MO", "Portland Oregon". */
  async findTowns(text: string): Promise<readonly Town[]> {
    const search = toSearch(text)
    const [name, [state = '', otherState = state]] = splitPlace(search)
    const db = await this.db
    if (!db || !search) return []
    const { rows } = await db.executeSql<Town>(townSql, [search, name, state, otherState])
    // Two of one name in a state couldn't be told apart.
    const isFirst = ({ name, state }: Town, index: number) =>
      rows.findIndex(town => town.name === name && town.state === state) === index
    return rows.filter(isFirst).slice(0, maxTowns)
  }

  /** The largest first, without the districts of cities. */
  async findLargeTowns(count: number, { south, north, west, east }: Box = earth) {
    const db = await this.db
    const result = await db?.executeSql<Town>(largeSql, [south, north, west, east, count])
    return result?.rows ?? []
  }

  /** The few places of the box that are nearest to its centre. */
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

// Who types a whole name means that town, however large others are, and "Bronx" is that of "The
// Bronx". Last come those of which it is another word, or that are written with other blanks.
const townSql = `WITH reading AS (
    SELECT column1 AS text, replace(column1, ' ', '') AS letters, column2 AS state
    FROM (VALUES (@text, NULL), (@name, @state), (@name, @otherState))
  ), town AS (SELECT *, coalesce(search, lower(name)) AS words FROM geo)
  SELECT DISTINCT name, town.state, latitude, longitude, population
  FROM town JOIN reading ON town.state = coalesce(reading.state, town.state)
    AND (' ' || words LIKE '% ' || text || '%' OR replace(words, ' ', '') LIKE letters || '%')
  ORDER BY words IN (text, 'the ' || text) DESC, words LIKE text || '%' DESC, population DESC
  LIMIT 40`

const largeSql = `SELECT name, state, latitude, longitude, population FROM geo
  WHERE latitude BETWEEN @south AND @north AND longitude BETWEEN @west AND @east AND NOT isDistrict
  ORDER BY population DESC LIMIT @count`

// A flat map is exact enough to leave out the hundreds of places further away in a city.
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

function pickClosest(places: GeoLocation[], latitude: number, longitude: number) {
  let closest: GeoLocation | undefined
  let miles = Number.POSITIVE_INFINITY
  for (const place of places) {
    const distance = place.distanceTo(latitude, longitude)
    if (distance < miles) [closest, miles] = [place, distance]
  }
  return closest && ([closest, miles, closest.headingTo(latitude, longitude)] satisfies Closest)
}

/** A place in a corner of the box can be further away than one outside of it. */
function getRadius(latitude: number, halfWidth: number) {
  if (Math.abs(latitude) >= 60) return 9999
  return new GeoLocation({ latitude, longitude: 0 }).distanceTo(latitude, halfWidth)
}
