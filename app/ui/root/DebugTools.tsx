import { toggleDisplay } from 'app/actions/debug'
import { ActionSheetProvider } from 'app/ui/components/ActionSheet'
import { BusyController } from 'app/ui/components/BusyController'
import { Button } from 'app/ui/components/Button'
import { ModalProxy } from 'app/ui/components/Modal'
import { useAppDispatch } from 'app/ui/hooks/store'
import { fontSizes } from 'app/ui/theme'
import { lazy, Suspense } from 'react'
import { StyleSheet, View } from 'react-native'

// A bundle of its own, which no driver loads.
const DebugNavigator = lazy(async () => ({
  default: (await import('app/ui/screens/debug/Navigator')).DebugNavigator,
}))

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
