import type { SharedFile, ShareFile } from './types'

/** The shared files, for tests. */
export const shared: SharedFile[] = []

export const shareFile: ShareFile = async file => {
  shared.push(file)
}
