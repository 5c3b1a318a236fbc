import type { SharedFile, ShareFile } from './types'

/** What was shared, for tests. */
export const shared: SharedFile[] = []

export const shareFile: ShareFile = async file => {
  shared.push(file)
}
