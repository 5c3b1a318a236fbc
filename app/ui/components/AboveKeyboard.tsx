import { type ReactNode, use } from 'react'
import { KeyboardAvoidingView } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'

/**
 * Keeps its children above the phone's keyboard. Place it next to the screen's header, not deeper.
 */
export function AboveKeyboard({ children }: { children: ReactNode }) {
  const insets = use(SafeAreaInsetsContext)
  return (
    <KeyboardAvoidingView
      behavior="padding"
      // The view measures its position from its parent, the screen, which starts below the status
      // bar.
      keyboardVerticalOffset={insets?.top}
      style={{ flex: 1 }}
    >
      {children}
    </KeyboardAvoidingView>
  )
}
