/*
 * Answers queries for the driver and for any object by its ID. IDs carry no type, so the tables
 * are tried in turn, and the one with a visible match supplies the `__typename` that GraphQL
 * needs.
 */
import type { Call } from './Call'
import type { Subject } from './resolvers'
import type { DriverRow } from './tables'

/** Finds everything that has an ID, as far as the driver may see it. */
export const lookup = {
  types: {
    Query: {
      viewer: (_: unknown, __: object, call) => ({ __typename: 'Driver', ...call.driver() }),
      node(_: unknown, { id, version_gt }: { id: string; version_gt?: number | null }, call) {
        const node = findNode(id, call)
        // Lets the phone skip what it already has: version 3 is returned for `version_gt` 2, but
        // for 3 the answer is null. A row without a version counts as newer.
        const isNewer = version_gt == null || (node?.version ?? Infinity) > version_gt
        return isNewer ? node : null
      },
    },
  },
} satisfies Subject

function findNode(id: string, call: Call): Found | undefined {
  const { db } = call
  const driver = call.driver()
  if (id === driver.id) return { __typename: 'Driver', ...driver }
  const carrier = db.carriers.get(id)
  if (carrier) return { __typename: 'Carrier', ...carrier }
  const tables = {
    Vehicle: db.vehicles,
    Logger: db.loggers,
    DailyLogChangeRequest: db.changeRequests,
    DVIR: db.dvirs,
    TripWorkflow: db.trips,
    DocumentScheme: db.documentSchemes,
    Document: db.documents,
  }
  for (const [__typename, table] of Object.entries(tables)) {
    const row = table.get(id)
    if (row && isVisible(row, driver)) return { __typename, ...row }
  }
  return undefined
}

interface Found {
  __typename: string
  version?: number
}

interface Ownership {
  driver_ids?: readonly string[]
  carrier_id?: string
  driver_id?: string
}

/**
 * The first kind of ownership that a row has decides alone. A trip with `driver_ids` is hidden
 * from a driver who isn't listed, even one of the same carrier.
 */
const isVisible = ({ driver_ids, carrier_id, driver_id }: Ownership, driver: DriverRow) =>
  driver_ids?.includes(driver.id) ??
  (carrier_id ? carrier_id === driver.carrier_id : driver_id === driver.id)
