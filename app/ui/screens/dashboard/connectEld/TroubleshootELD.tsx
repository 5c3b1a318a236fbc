/*
 * Draws a fixed list of hints that scrolls under a header with a back button, without reading any
 * state.
 */
import { backButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { ScrollView, Text } from 'react-native'

/**
 * Each text is also the React key of its line, so no two may be equal. The numbers are part of the
 * texts and have to be adjusted by hand when a step is added or moved.
 */
const steps = [
  '1. Make sure the truck engine is turned on.',
  '2. Make sure the ELD device is plugged in and the power indicator is on.',
  '3. Make sure bluetooth is turned on on this device.',
  '4. Make sure your ELD device is a genuine Korvanta product.',
]

/** Lists what to try if a module isn't found. */
export function TroubleshootELD({ onBack }: { onBack: () => unknown }) {
  return (
    <Screen header={{ left: backButton(onBack), title: 'TROUBLESHOOTING\nDEVICE CONNECTION' }}>
      <ScrollView contentContainerStyle={screenStyles.column}>
        {steps.map(step => (
          <Text key={step} style={screenStyles.text}>
            {step}
          </Text>
        ))}
      </ScrollView>
    </Screen>
  )
}
