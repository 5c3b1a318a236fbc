import { type ReactNode, use } from 'react'
import { KeyboardAvoidingView } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'

/** Ends where a phone's keyboard begins. It stands beside the header of its screen, not deeper. */
export function AboveKeyboard({ children }: { children: ReactNode }) {
  const insets = use(SafeAreaInsetsContext)
  return (
    <KeyboardAvoidingView
      behavior="padding"
      // It counts from the top of its parent, the screen, which begins below the status bar.
      keyboardVerticalOffset={insets?.top}
      style={{ flex: 1 }}
    >
      {children}
    </KeyboardAvoidingView>
  )
}
