/*
 * Renders the stack with native screens that slide in from the right. Their header and back
 * gesture are turned off, so neither can take the driver back.
 */
import { StyleSheet } from 'react-native'
import { ScreenStackItem, ScreenStack as Stack } from 'react-native-screens'
import type { ScreenStack, StackScreenProps } from './types'

export const screenStack = {
  Stack: ({ children }) => <Stack style={styles.stack}>{children}</Stack>,
  // `isShown` is ignored here: covered screens get the same props as the top one.
  Screen: ({ id, children }: StackScreenProps) => (
    <ScreenStackItem
      screenId={id}
      activityState={2}
      stackAnimation="slide_from_right"
      gestureEnabled={false}
      headerConfig={{ hidden: true }}
      style={StyleSheet.absoluteFill}
    >
      {children}
    </ScreenStackItem>
  ),
} satisfies ScreenStack

const styles = StyleSheet.create({ stack: { flex: 1 } })
