import { join } from 'node:path'
import { files } from 'app/platform/files'
import { nodeDataFolder } from '../nodeDataFolder'
import type { ImagePicker } from './types'

/** Gives photo.jpg of the data folder as it is; without one, the driver backs out. */
async function givePhoto() {
  const path = join(nodeDataFolder(), 'photo.jpg')
  return (await files.exists(path)) ? path : null
}

export const imagePicker = { takePhoto: givePhoto, choosePhoto: givePhoto } satisfies ImagePicker
