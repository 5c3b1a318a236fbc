/*
 * Loads the app's assets in a browser, and keeps an object URL for each located file so that later
 * calls reuse it.
 */
import { Asset } from 'expo-asset'
import { sources } from './sources'
import type { BundledFiles } from './types'

const addresses: Record<string, string> = {}

export const bundledFiles = {
  read: async name => new Uint8Array(await (await load(name)).arrayBuffer()),
  // Load the file now, so that reading it later works offline.
  async locate(name) {
    addresses[name] ??= URL.createObjectURL(await (await load(name)).blob())
    return addresses[name]
  },
} satisfies BundledFiles

async function load(name: string) {
  const response = await fetch(Asset.fromModule(sources[name]).uri)
  // `fetch` doesn't reject on an HTTP error such as 404.
  if (!response.ok) throw new Error(`${name} is not there: ${response.status}`)
  return response
}
