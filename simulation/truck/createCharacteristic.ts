/*
 * Builds a characteristic from the given operations, which are spread last to replace defaults
 * that reject reads and writes and ignore monitoring.
 */
import type { Characteristic } from 'app/platform/bluetooth/types'

/** Returns a characteristic that only supports these operations. */
export const createCharacteristic = (
  id: string,
  offers: Partial<Characteristic>,
): Characteristic => ({
  id,
  isWritableWithResponse: false,
  isWritableWithoutResponse: false,
  read: refuse,
  write: refuse,
  monitor: () => () => {},
  ...offers,
})

async function refuse(): Promise<never> {
  throw new Error('not permitted')
}
