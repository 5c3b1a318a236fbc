import { files } from 'app/platform/files'
import {
  deleteDocumentImage,
  getAbsoluteDocumentImagePath,
  isDocumentImage,
} from '../document/images'

/**
 * Returns the path of a photo in a trip's form. Returns null if the file is gone, or empty because
 * the battery died before the phone had written it.
 */
export async function findFormPhoto(path: string) {
  const file = locate(path)
  return file && (await files.exists(file)) && (await files.size(file)) > 0 ? file : null
}

export async function deleteFormPhoto(path: string) {
  if (locate(path)) await deleteDocumentImage(path)
}

/**
 * Returns null if this isn't a photo from a form. Earlier builds left these photos where the camera
 * had put them.
 */
function locate(path: string) {
  if (isDocumentImage(path)) return getAbsoluteDocumentImagePath(path)
  return path.startsWith(`${files.temporary}/`) && !path.includes('..') ? path : null
}
