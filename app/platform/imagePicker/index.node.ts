import { join } from 'node:path'
import { files } from 'app/platform/files'
import { nodeDataFolder } from '../nodeDataFolder'
import type { ImagePicker } from './types'

/**
 * Returns a copy of photo.jpg from the data folder, or null (as if the driver had canceled) if
 * there is none.
 */
async function givePhoto() {
  const photo = join(nodeDataFolder(), 'photo.jpg')
  if (!(await files.exists(photo))) return null
  const path = join(files.temporary, `${crypto.randomUUID()}.jpg`)
  await files.copy(photo, path)
  return path
}

export const imagePicker = { takePhoto: givePhoto, choosePhoto: givePhoto } satisfies ImagePicker
