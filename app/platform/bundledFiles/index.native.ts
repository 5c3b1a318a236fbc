/*
 * Gives access to the app's assets on phones. Reading goes through `locate`, which makes sure that
 * there is a local copy first.
 */
import { Asset } from 'expo-asset'
import { File } from 'expo-file-system'
import { sources } from './sources'
import type { BundledFiles } from './types'

export const bundledFiles = {
  read: async name => new File(await locate(name)).bytes(),
  locate,
} satisfies BundledFiles

async function locate(name: string) {
  const { localUri } = await Asset.fromModule(sources[name]).downloadAsync()
  return localUri!
}
