import { Paths } from 'expo-file-system'
import Share from 'react-native-share'
import { files } from '../files'
import type { ShareFile } from './types'

export const shareFile: ShareFile = async ({ path, type, title, subject }) => {
  // Android only lets other apps read files in the temporary folder.
  const copy = `${files.temporary}/${path.slice(path.lastIndexOf('/') + 1)}`
  await files.copy(path, copy)
  await Share.open({ url: Paths.join(copy), type, title, subject, failOnCancel: false })
}
