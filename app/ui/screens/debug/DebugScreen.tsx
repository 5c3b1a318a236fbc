import { NavBarBackIcon } from 'app/ui/components/Icons'
import { Screen } from 'app/ui/components/Screen'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'

interface DebugScreenProps {
  title: string
  onBack: PressAction
  children: ReactNode
}

/** The layout of the developers' screens: one scrolled column. */
export function DebugScreen({ title, onBack, children }: DebugScreenProps) {
  const left = {
    text: 'Back',
    icon: <NavBarBackIcon />,
    color: Colors.whiteColor,
    onPress: onBack,
  }
  return (
    <Screen header={{ left, title }} avoidKeyboard viewProps={scrollProps}>
      {children}
    </Screen>
  )
}

const styles = StyleSheet.create({
  column: { padding: 14 * scaleFactor, gap: 12 * scaleFactor, alignItems: 'center' },
})
const scrollProps = { contentContainerStyle: styles.column }
