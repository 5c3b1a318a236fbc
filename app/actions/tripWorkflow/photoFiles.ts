import { files } from 'app/platform/files'
import {
  deleteDocumentImage,
  getAbsoluteDocumentImagePath,
  isDocumentImage,
} from '../document/images'

/**
 * Where the phone has the photo of a trip's form. Null when it is gone, or empty because the battery died
 * before the phone had written it.
 */
export async function findFormPhoto(path: string) {
  const file = locate(path)
  return file && (await files.exists(file)) && (await files.size(file)) > 0 ? file : null
}

export async function deleteFormPhoto(path: string) {
  if (locate(path)) await deleteDocumentImage(path)
}

/** Null for what is no photo of a form. Earlier builds left them where the camera had put them. */
function locate(path: string) {
  if (isDocumentImage(path)) return getAbsoluteDocumentImagePath(path)
  return path.startsWith(`${files.temporary}/`) && !path.includes('..') ? path : null
}
