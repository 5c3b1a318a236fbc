/*
 * Wraps its children in the common Screen with a back button, keyboard avoidance and a padded,
 * centred column. Callers give the title and the action for leaving, and may replace the button's
 * text and icon.
 */
import { NavBarBackIcon } from 'app/ui/components/Icons'
import type { NavHeaderButtonProps } from 'app/ui/components/NavHeader'
import { Screen } from 'app/ui/components/Screen'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'

interface DebugScreenProps {
  title: string
  /** The text and the icon of the button for leaving. */
  back?: Pick<NavHeaderButtonProps, 'text' | 'icon'>
  onBack: PressAction
  children: ReactNode
}

/** Lays out a debug screen as one scrolling column. */
export function DebugScreen({ title, back = backLook, onBack, children }: DebugScreenProps) {
  // The caller's look covers only text and icon. Colour and action are added here, so they stay
  // the same whichever look is used.
  const left = { ...back, color: Colors.whiteColor, onPress: onBack }
  return (
    <Screen header={{ left, title }} avoidKeyboard viewProps={scrollProps}>
      {children}
    </Screen>
  )
}

const backLook = { text: 'Back', icon: <NavBarBackIcon /> }

const styles = StyleSheet.create({
  column: { padding: 14 * scaleFactor, gap: 12 * scaleFactor, alignItems: 'center' },
})
/**
 * Must come after styles, since it reads styles.column while the module loads.
 */
const scrollProps = { contentContainerStyle: styles.column }
