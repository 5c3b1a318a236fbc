import { screenStyles } from 'app/ui/screens/shared/styles'
import { Text } from 'react-native'

/** Says what the driver still has to do before a change counts. */
export const MissingStep = ({ text }: { text: string }) => (
  <Text aria-live="polite" style={screenStyles.centeredText}>
    {text}
  </Text>
)
