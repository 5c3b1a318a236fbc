/*
 * Gets a photo from Expo's picker and lets `take` scale it and save it as a JPEG file. Without
 * `cropTo` and `maxSide`, the picker's file is returned as it is, and `quality` has no effect.
 */
import { files } from 'app/platform/files'
import { ImageManipulator, SaveFormat } from 'expo-image-manipulator'
import * as Picker from 'expo-image-picker'
import { CameraRefusedError, type ImagePicker, type PhotoOptions } from './types'

export const imagePicker = {
  async takePhoto({ frontCamera, ...options } = {}) {
    const { granted } = await Picker.requestCameraPermissionsAsync()
    // A separate error lets callers tell a refusal from canceling, which gives null.
    if (!granted) throw new CameraRefusedError('the driver does not allow the camera')
    const cameraType = frontCamera ? Picker.CameraType.front : Picker.CameraType.back
    return take(await Picker.launchCameraAsync({ ...toCropping(options), cameraType }), options)
  },
  async choosePhoto(options = {}) {
    return take(await Picker.launchImageLibraryAsync(toCropping(options)), options)
  },
} satisfies ImagePicker

/** Lets the driver move and crop the photo in the system's editor. */
const toCropping = ({ cropTo }: PhotoOptions): Picker.ImagePickerOptions =>
  cropTo ? { allowsEditing: true, aspect: [cropTo.width, cropTo.height] } : {}

async function take(
  { assets }: Picker.ImagePickerResult,
  { cropTo, maxSide, quality = 0.9 }: PhotoOptions,
) {
  // The picker has no assets if the driver cancels.
  if (!assets) return null
  const [{ uri, width, height }] = assets
  if (!cropTo && !maxSide) return uri
  // With a `maxSide` of 1000, a photo of 4000 × 3000 becomes 1000 × 750. One of 800 × 600 keeps
  // its size but is still saved anew.
  const photo = ImageManipulator.manipulate(uri)
  if (cropTo) photo.resize(cropTo)
  else if (Math.max(width, height) > maxSide!) {
    // The other side is scaled to match.
    photo.resize(width > height ? { width: maxSide } : { height: maxSide })
  }
  const image = await photo.renderAsync()
  const saved = await image.saveAsync({ format: SaveFormat.JPEG, compress: quality })
  // Delete the picker's own copy, which is larger. Photos in the driver's albums stay.
  if (uri.startsWith(files.temporary)) await files.delete(uri).catch(() => {})
  return saved.uri
}
