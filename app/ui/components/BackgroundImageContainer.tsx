/*
 * Layers a column of children over a picture: the image is rendered first, so the children after
 * it are painted on top.
 */
import { CommonStyles } from 'app/ui/theme'
import { Image, type ImageProps, View, type ViewProps } from 'react-native'

export interface BackgroundImageContainerProps
  extends ViewProps,
    Pick<ImageProps, 'source' | 'resizeMode'> {}

/** A column over a picture that fills it. */
export function BackgroundImageContainer({
  source,
  resizeMode = 'cover',
  style,
  children,
  ...props
}: BackgroundImageContainerProps) {
  // The caller's style comes last, so it can override the container's.
  return (
    <View {...props} style={[CommonStyles.containerWithBGImage, style]}>
      <Image source={source} style={[CommonStyles.containerBGImage, { resizeMode }]} />
      {children}
    </View>
  )
}
