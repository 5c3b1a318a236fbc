import type { TwilioUser } from 'app/models/messaging/Messaging'
import type { Database } from '../Database'
import { manager } from '../manager'

/** The one who answers the drivers of every carrier. */
export const DISPATCHER = 'dispatcher'
/** Writes what nobody has written. */
export const SYSTEM = 'system'

/** Drivers go by their ids. Undefined when there is nobody of that name. */
export function findPerson(db: Database, identity: string): TwilioUser | undefined {
  if (identity === SYSTEM) return { identity }
  if (identity === DISPATCHER) {
    const { first_name, last_name } = manager
    return { identity, online: true, attributes: { role: 'dispatcher', first_name, last_name } }
  }
  const driver = db.drivers.get(identity)
  if (!driver) return undefined
  const { first_name, last_name, avatar_id } = driver
  return { identity, attributes: { role: 'driver', first_name, last_name, avatar_id } }
}
