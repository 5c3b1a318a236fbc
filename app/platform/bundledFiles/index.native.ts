import { Asset } from 'expo-asset'
import { File } from 'expo-file-system'
import { sources } from './sources'
import type { BundledFiles } from './types'

export const bundledFiles = {
  async read(name) {
    const { localUri } = await Asset.fromModule(sources[name]).downloadAsync()
    return new File(localUri!).bytes()
  },
} satisfies BundledFiles
