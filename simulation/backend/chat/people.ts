import type { TwilioUser } from 'app/models/messaging/Messaging'
import type { Database } from '../Database'
import { manager } from '../manager'

/** Answers the drivers of every carrier. */
export const DISPATCHER = 'dispatcher'
/** The author of messages that no person has written. */
export const SYSTEM = 'system'

/** Finds a person. The identity of drivers is their ID. */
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
