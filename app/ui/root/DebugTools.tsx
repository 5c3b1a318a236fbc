import { toggleDisplay } from 'app/actions/debug'
import { ActionSheetProvider } from 'app/ui/components/ActionSheet'
import { BusyController } from 'app/ui/components/BusyController'
import { Button } from 'app/ui/components/Button'
import { cancelButton } from 'app/ui/components/headerButtons'
import { ModalProxy } from 'app/ui/components/Modal'
import { Screen } from 'app/ui/components/Screen'
import { useAppDispatch } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { fontSizes } from 'app/ui/theme'
import { lazy, Suspense, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'

// In a separate bundle, which drivers never load.
const loadNavigator = () =>
  lazy(async () => {
    try {
      return { default: (await import('app/ui/screens/debug/Navigator')).DebugNavigator }
    } catch (error) {
      console.warn(error)
      return { default: LoadFailure }
    }
  })

/** Shows or hides the developer tools. Only debug builds have this button. */
export function DebugButton() {
  const dispatch = useAppDispatch()
  return (
    <View style={styles.button}>
      <Button
        text="Debug"
        width={length}
        height={margin}
        fontSize={fontSizes.smallerText9}
        onPress={() => dispatch(toggleDisplay())}
      />
    </View>
  )
}

/** Shows the developer tools. Prompts and the busy overlay still appear on top of them. */
export function DebugOverlay() {
  // If loading failed, it is tried again the next time the tools are opened.
  const [DebugNavigator] = useState(loadNavigator)
  return (
    <ModalProxy
      visible
      fullScreen
      rank="screen"
      animation="slideVertical"
      aria-label="Developer tools"
    >
      <View style={styles.overlay}>
        <BusyController>
          {/* A modal is outside the `ActionSheetProvider` of the screens. */}
          <ActionSheetProvider>
            <Suspense>
              <DebugNavigator />
            </Suspense>
          </ActionSheetProvider>
        </BusyController>
      </View>
    </ModalProxy>
  )
}

function LoadFailure() {
  const dispatch = useAppDispatch()
  const close = () => dispatch(toggleDisplay())
  return (
    <Screen header={{ left: cancelButton(close), title: 'DEBUG' }}>
      <Text style={screenStyles.centeredText}>
        The developer tools couldn't be loaded. Open them again once there is a network.
      </Text>
    </Screen>
  )
}

// Placed upright in the margin at the side of every screen, so that the button covers nothing.
const margin = 12
const length = 60

const styles = StyleSheet.create({
  button: {
    position: 'absolute',
    top: '50%',
    left: (margin - length) / 2,
    transform: [{ rotate: '-90deg' }],
  },
  overlay: { flex: 1, alignSelf: 'stretch' },
})
