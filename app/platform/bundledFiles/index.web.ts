import { Asset } from 'expo-asset'
import { sources } from './sources'
import type { BundledFiles } from './types'

export const bundledFiles = {
  async read(name) {
    const response = await fetch(Asset.fromModule(sources[name]).uri)
    if (!response.ok) throw new Error(`${name} is not there: ${response.status}`)
    return new Uint8Array(await response.arrayBuffer())
  },
} satisfies BundledFiles
