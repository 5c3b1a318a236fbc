import type { Characteristic } from 'app/platform/bluetooth/types'

/** A characteristic that offers nothing but what is given. */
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
