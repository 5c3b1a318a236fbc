import { type Size, useDimensions } from 'app/ui/hooks/dimensions'
import { useFileUri } from 'app/ui/hooks/useFileUri'
import { screenSmallerDim } from 'app/ui/theme'
import { useEffect, useState } from 'react'
import { Image } from 'react-native'
import { fitPhoto } from './fitPhoto'

/**
 * Returns a photo from the phone, drawn as large as the box allows. The box is meant for a window
 * that fills the screen, and shrinks with the window. `photo` is empty until its size is known.
 */
export function usePhoto(path: string | null, box: Size) {
  const uri = useFileUri(path)
  const [image, setImage] = useState<{ uri: string; width: number; height: number } | null>(null)
  const [brokenUri, setBrokenUri] = useState<string>()
  useEffect(() => {
    if (!uri) return
    let isCurrent = true
    Image.getSize(
      uri,
      (width, height) => isCurrent && setImage({ uri, width, height }),
      () => isCurrent && setBrokenUri(uri),
    )
    return () => {
      isCurrent = false
    }
  }, [uri])
  const window = useDimensions()
  const scale = Math.min(window.width, window.height) / screenSmallerDim
  const room = { width: box.width * scale, height: box.height * scale }
  const photo = image && image.uri === uri && (
    <Image
      aria-label="Photo"
      source={{ uri }}
      style={{ ...fitPhoto(image.width, image.height, room), resizeMode: 'contain' }}
    />
  )
  return { photo, isMissing: uri === null || (uri !== undefined && uri === brokenUri) }
}
