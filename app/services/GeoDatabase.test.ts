/*
 * Checks both directions of the lookup: from a position to a description, and from a typed text to
 * towns. Tests of distances and search boxes build tiny databases with `openWith`, so their
 * numbers can be worked out by hand. The others read the bundled `geo.db`, so their expectations
 * depend on its data as well as on the queries.
 */
import { join } from 'node:path'
import { nodeDataFolder } from 'app/platform/nodeDataFolder'
import { Database } from 'node-sqlite3-wasm'
import { expect, test } from 'vitest'
import { GeoDatabase } from './GeoDatabase'

type Place = [name: string, state: string, latitude: number, longitude: number]

const austin: Place = ['Austin', 'TX', 30, -97]

/**
 * The table has only the columns that describing a position needs. `findTowns` and
 * `findLargeTowns` also use `population` and others, so they can't run on these files.
 */
function openWith(places: Place[], version = 1) {
  const path = join(nodeDataFolder(), `${crypto.randomUUID()}.db`)
  const file = new Database(path)
  file.exec(`CREATE TABLE meta (version, timestamp); INSERT INTO meta VALUES (${version}, 0)`)
  file.exec('CREATE TABLE geo (name, state, latitude, longitude)')
  for (const place of places) file.run('INSERT INTO geo VALUES (?, ?, ?, ?)', place)
  file.close()
  return open(path)
}

/**
 * Without `initialize`, there is no database to wait for, and each lookup would act as if no place
 * were known. Opening goes on in the background, and the lookups wait for it.
 */
function open(name: string) {
  const geodb = new GeoDatabase(name)
  geodb.initialize()
  return geodb
}

// A tenth of a degree of latitude is about 6.9 miles, which is rounded down to 6. At 0.014 degrees
// the distance is below a mile, so the direction is left out. "Corner" is in the first box but
// some 23 miles away, beyond the box's radius of about 17, so the search goes on and finds "Near"
// at almost 18. The long name is cut so that the whole text has 60 characters.
test.each<[string, Place[], latitude: number, longitude: number]>([
  ['6mi N TX Austin', [austin], 30.1, -97],
  ['TX Austin', [austin], 30.014, -97],
  // The search box grows until it contains a place.
  ['415mi N TX Austin', [austin], 36.01, -97],
  ['TX North', [austin, ['North', 'TX', 30.01, -97]], 30.011, -97],
  // The first place is in a corner of the first search box. The second is outside of the box, but
  // nearer.
  [
    '17mi N TX Near',
    [
      ['Corner', 'TX', 30.24, -97.28],
      ['Near', 'TX', 29.74, -97],
    ],
    30,
    -97,
  ],
  ['AK Nome', [['Nome', 'AK', 64.5, -165.4]], 64.5, -165.4],
  [`TX ${'x'.repeat(57)}`, [['x'.repeat(70), 'TX', 30, -97]], 30, -97],
  ['30.1 -97', [], 30.1, -97],
])('a position is described as "%s"', async (description, places, latitude, longitude) => {
  expect(await openWith(places).findGeoLocation(latitude, longitude)).toBe(description)
})

test.each([
  ['of another version', () => openWith([austin], 2)],
  ['that is missing', () => open('none.db')],
])('with a database %s, a position is described by its coordinates', async (_, openFile) => {
  // Both files lead to a null database: one is closed because of its version, and the error of the
  // other is caught. Neither may reach the caller as an error.
  expect(await openFile().findGeoLocation(30.1, -97)).toBe('30.1 -97')
})

test.each([
  ['TX Austin', 30.27, -97.74],
  ['PR San Juan', 18.466, -66.106],
  // Forms and the ELD output file only accept ASCII characters.
  ['NM Espanola', 35.991, -106.081],
  ["HI 'Aiea", 21.382, -157.934],
  ['BN Tijuana', 32.5, -117],
  ['YT Whitehorse', 60.72, -135.06],
])(
  'the bundled database describes a position as "%s"',
  async (description, latitude, longitude) => {
    expect(await open('geo.db').findGeoLocation(latitude, longitude)).toBe(description)
  },
)

// The text is first tried as a name, and as an address only if that finds nothing. For "12 Main
// St, East Orange, NJ", the endings after the last comma of the address are "eastorange" and
// "orange", which gives both towns, longest name first. An ambiguous "NL" is tried as two states,
// so it finds St. John's as well as Monterrey.
test.each([
  ['springfield', ['Springfield, MO', 'Springfield, MA', 'Springfield, IL']],
  ['st louis', ['St. Louis, MO']],
  ['Saint Louis, MO', ['St. Louis, MO']],
  ['montreal', ['Montréal, QC']],
  ['Springfield, IL', ['Springfield, IL']],
  ['Chicago, Illinois', ['Chicago, IL']],
  ['Portland Oregon', ['Portland, OR']],
  ['charleston west virginia', ['Charleston, WV']],
  ['ft worth', ['Fort Worth, TX']],
  ['mt vernon', ['Mount Vernon, NY', 'Mount Vernon, WA']],
  ['Billings, MT', ['Billings, MT']],
  ["St. John's, NL", ["St. John's, NF"]],
  ['st johns newfoundland', ["St. John's, NF"]],
  ['Monterrey, NL', ['Monterrey, NL']],
  ['bronx', ['The Bronx, NY']],
  ['sudbury', ['Sudbury, MA', 'Greater Sudbury, ON']],
  ['coeur dalene', ["Coeur d'Alene, ID"]],
  ['kansas c', ['Kansas City, MO', 'Kansas City, KS']],
  ['Elizabeth, NJ 07201', ['Elizabeth, NJ']],
  ['Toronto, ON M5V 2T6, Canada', ['Toronto, ON']],
  ['Montreal, Canada', ['Montréal, QC']],
  ['la canada', ['La Cañada, QE']],
  ['Sault Sainte Marie, MI', ['Sault Ste. Marie, MI']],
  ['town n country', ["Town 'n' Country, FL"]],
  ['N. Little Rock', ['North Little Rock, AR']],
  ['Newark, N.J.', ['Newark, NJ']],
  ['1450 Lantern Way, Kansas City, MO 64120', ['Kansas City, MO']],
  ['12 Lake St, Portland OR 97204-1234', ['Portland, OR']],
  ['12 Main St, East Orange, NJ', ['East Orange, NJ', 'Orange, NJ']],
  ['8 Mill Rd, Billings, MT 59101, USA', ['Billings, MT']],
  ['3400 E Broadway N Little Rock AR', ['North Little Rock, AR', 'Little Rock, AR']],
  // A name doesn't include anything before the comma.
  ['2800 Highway 61 North, Charleston, SC', ['Charleston, SC']],
  ['12 Elm St, Andrews, SC', ['Andrews, SC']],
  ['9 Elm St, Lake in the Hills, IL', ['Lake in the Hills, IL']],
  ['1400 Sycamore Rd, De Kalb, IL 60115', ['DeKalb, IL']],
  ['12 Elm St, Green Acres, CA', ['Green Acres, CA', 'Greenacres, CA']],
  ['1200 Lasalle Blvd, Sudbury, ON P3A 1Y7', ['Greater Sudbury, ON']],
  ['1200 Morris Ave, Union, NJ', ['Union, NJ']],
  ['355 Food Center Dr, Bronx, NY', ['The Bronx, NY']],
  ['500 Broadway, New York, New York', ['New York City, NY']],
  ['5 Elm St, Washington, DC 20001, USA', ['Washington, D.C., DC']],
  ['Quebec City', ['Québec, QC']],
  ['100 rue des Érables, Québec, QC', ['Québec, QC']],
  ['Pilot Carlisle PA', ['Carlisle, PA']],
  ['distribution center', []],
  ['%', []],
  [' ,', []],
])('a search for "%s" finds %o', async (text, expected) => {
  const towns = await open('geo.db').findTowns(text)
  const names = towns.map(({ name, state }) => `${name}, ${state}`)
  // Only the first results are compared, as more towns may follow. If none are expected, one is
  // still taken, because an empty slice would equal the empty list whatever was found.
  expect(names.slice(0, expected.length || 1)).toEqual(expected)
})

test.each([
  ['Morehead, KY', 38.18397, -83.43268],
  ['Jackson, NJ', 40.0976, -74.3588],
])(
  'a search for "%s" finds the town, not the hamlet of the same name',
  async (text, latitude, longitude) => {
    // The two places share a name and a state, and `findTowns` keeps only the first of such rows.
    // The order by population decides which one, and only the coordinates tell them apart.
    const [town] = await open('geo.db').findTowns(text)
    expect(town).toMatchObject({ latitude, longitude })
  },
)

test('a city district is found by its name, but does not count as a large town', async () => {
  const places = open('geo.db')
  const [district] = await places.findTowns('Hollywood, CA')
  const { latitude, longitude } = district!
  // The box is a single point. `BETWEEN` includes its limits, so the district itself lies in the
  // box, and only its mark as a district keeps it out of the result.
  const around = { south: latitude, north: latitude, west: longitude, east: longitude }
  expect(await places.findLargeTowns(1, around)).toEqual([])
})
