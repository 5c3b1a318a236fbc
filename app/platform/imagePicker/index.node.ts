import { join } from 'node:path'
import { files } from 'app/platform/files'
import { nodeDataFolder } from '../nodeDataFolder'
import type { ImagePicker } from './types'

/** Gives a copy of photo.jpg in the data folder; without one, the driver backs out. */
async function givePhoto() {
  const photo = join(nodeDataFolder(), 'photo.jpg')
  if (!(await files.exists(photo))) return null
  const path = join(files.temporary, `${crypto.randomUUID()}.jpg`)
  await files.copy(photo, path)
  return path
}

export const imagePicker = { takePhoto: givePhoto, choosePhoto: givePhoto } satisfies ImagePicker
