import { View } from 'react-native'

export interface SpacerProps {
  height?: number
  color?: string
}

/** Room between two views, or a divider when it has a colour. */
export function Spacer({ height, color }: SpacerProps) {
  return <View style={{ height, backgroundColor: color, alignSelf: 'stretch' }} />
}
