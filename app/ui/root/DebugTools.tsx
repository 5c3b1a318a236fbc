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

// A bundle of its own, which no driver loads.
const loadNavigator = () =>
  lazy(async () => {
    try {
      return { default: (await import('app/ui/screens/debug/Navigator')).DebugNavigator }
    } catch (error) {
      console.warn(error)
      return { default: LoadFailure }
    }
  })

/** Shows and hides the developer tools. Only debug builds have it. */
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

/** The developer tools. Prompts and the busy overlay still lie over them. */
export function DebugOverlay() {
  // Loaded anew each time that they are opened, if it failed before.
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
          {/* A modal stands outside that of the screens. */}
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

// Upright in the margin that every screen leaves at its side, so that it covers nothing.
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
