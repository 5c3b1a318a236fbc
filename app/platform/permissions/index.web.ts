/*
 * Asks the browser only about the location and reports the other permissions as granted.
 */
import type { Permissions } from './types'

/** Fails in older browsers, which don't report permissions. */
const readLocation = async () => navigator.permissions.query({ name: 'geolocation' })

export const permissions = {
  async read(name) {
    if (name !== 'location') return 'granted'
    return (await readLocation()).state
  },
  async request(name) {
    if (name !== 'location') return
    // Requesting a position is what makes the browser ask. Success and failure both resolve,
    // because the answer is read through `read`.
    await new Promise<unknown>(resolve => {
      navigator.geolocation.getCurrentPosition(resolve, resolve)
    })
  },
  listen(onChange) {
    // `readLocation` is async, so a missing API rejects this promise instead of throwing here.
    const status = readLocation()
    status.then(location => location.addEventListener('change', onChange)).catch(() => {})
    return () => {
      // Handlers of one promise run in the order they were added, so even an early stop removes
      // the listener after it was added.
      status.then(location => location.removeEventListener('change', onChange)).catch(() => {})
    }
  },
  hasSettings: false,
  async openSettings() {
    throw new Error('a page cannot open the settings of its browser')
  },
} satisfies Permissions
