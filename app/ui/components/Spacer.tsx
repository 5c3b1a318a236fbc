import { View } from 'react-native'

export interface SpacerProps {
  width?: number
  height?: number
  color?: string
}

/** Room between two views, or a divider when it has a colour. */
export function Spacer({ width, height, color }: SpacerProps) {
  const isStretched = width === undefined || height === undefined
  return (
    <View
      style={{ width, height, backgroundColor: color, alignSelf: isStretched ? 'stretch' : 'auto' }}
    />
  )
}
