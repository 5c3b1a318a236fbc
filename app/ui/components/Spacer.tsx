import { View } from 'react-native'

export interface SpacerProps {
  width?: number
  height?: number
  color?: string
}

/** Room between two views, or a divider when it has a colour. */
export function Spacer({ width, height, color }: SpacerProps) {
  return <View style={{ width, height, backgroundColor: color }} />
}
