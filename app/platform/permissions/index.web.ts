import type { Permissions } from './types'

export const permissions = {
  async read(name) {
    if (name !== 'location') return 'granted'
    return (await navigator.permissions.query({ name: 'geolocation' })).state
  },
  async request(name) {
    if (name !== 'location') return
    await new Promise<unknown>(resolve => {
      navigator.geolocation.getCurrentPosition(resolve, resolve)
    })
  },
  hasSettings: false,
  async openSettings() {
    throw new Error('a page cannot open the settings of its browser')
  },
} satisfies Permissions
