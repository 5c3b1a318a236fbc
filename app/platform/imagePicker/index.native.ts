import { ImageManipulator, SaveFormat } from 'expo-image-manipulator'
import * as Picker from 'expo-image-picker'
import type { ImagePicker, PhotoOptions } from './types'

export const imagePicker = {
  async takePhoto({ frontCamera, ...options } = {}) {
    const { granted } = await Picker.requestCameraPermissionsAsync()
    if (!granted) throw new Error('the driver does not allow the camera')
    const cameraType = frontCamera ? Picker.CameraType.front : Picker.CameraType.back
    return take(await Picker.launchCameraAsync({ ...toCropping(options), cameraType }), options)
  },
  async choosePhoto(options = {}) {
    return take(await Picker.launchImageLibraryAsync(toCropping(options)), options)
  },
} satisfies ImagePicker

/** The driver moves and cuts the photo in the system's own editor. */
const toCropping = ({ cropTo }: PhotoOptions): Picker.ImagePickerOptions =>
  cropTo ? { allowsEditing: true, aspect: [cropTo.width, cropTo.height] } : {}

async function take({ assets }: Picker.ImagePickerResult, { cropTo }: PhotoOptions) {
  if (!assets) return null
  const [{ uri }] = assets
  if (!cropTo) return uri
  const image = await ImageManipulator.manipulate(uri).resize(cropTo).renderAsync()
  return (await image.saveAsync({ format: SaveFormat.JPEG, compress: 0.9 })).uri
}
