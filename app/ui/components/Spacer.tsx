import { View } from 'react-native'

export interface SpacerProps {
  width?: number
  height?: number
  color?: string
}

/** Adds space between two views, or a divider if it has a color. */
export function Spacer({ width, height, color }: SpacerProps) {
  const isStretched = width === undefined || height === undefined
  return (
    <View
      style={{ width, height, backgroundColor: color, alignSelf: isStretched ? 'stretch' : 'auto' }}
    />
  )
}
