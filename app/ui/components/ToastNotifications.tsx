/*
 * Stacks the content above a scrollable list of toasts and tells the content how much height is
 * left. The list reports its size through onLayout, its height is subtracted from the main view's,
 * and the result replaces MainViewDimensionsContext for the children. A press only passes on the
 * toast's index, so removing the toast is up to the caller.
 */
import type { ToastNotification } from 'app/reducers/notifications'
import { MainViewDimensionsContext } from 'app/ui/hooks/dimensions'
import { useComponentSize } from 'app/ui/hooks/useComponentSize'
import { bold, Colors, plain, scaleFactor } from 'app/ui/theme'
import { type ReactNode, use, useMemo } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { TouchableWithoutFeedback } from './Touchables'

interface ToastNotificationsProps {
  /**
   * Removing a toast shifts the index of those after it, so an index fits only the array that was
   * drawn.
   */
  notifications: readonly ToastNotification[]
  /** Receives the index of the pressed toast. */
  onPress: (index: number) => unknown
  children?: ReactNode
}

/**
 * Shows toasts below its content, the newest last. The content shrinks, so that they don't cover
 * it.
 */
export function ToastNotifications({ notifications, onPress, children }: ToastNotificationsProps) {
  const mainView = use(MainViewDimensionsContext)
  const [listSize, onLayout] = useComponentSize()
  // An empty list still has its top padding and may keep an earlier measurement, so its height
  // counts as 0. So does a list that hasn't been measured yet.
  const taken = notifications.length > 0 ? (listSize?.height ?? 0) : 0
  // With a main view 700 high and a list of 96, the content gets 604. The memo keeps the same
  // object while neither input changes, so that readers of the context don't render again
  // needlessly.
  const contentSize = useMemo(
    () => mainView && { width: mainView.width, height: mainView.height - taken },
    [mainView, taken],
  )
  return (
    <View style={styles.fill}>
      <View style={styles.fill}>
        <MainViewDimensionsContext value={contentSize}>{children}</MainViewDimensionsContext>
      </View>
      <ScrollView
        style={styles.list}
        contentContainerStyle={styles.toasts}
        onLayout={onLayout}
        aria-live="polite"
      >
        {notifications.map(({ title, text }, index) => (
          <TouchableWithoutFeedback
            // biome-ignore lint/suspicious/noArrayIndexKey: a toast is identified by its position
            key={index}
            onPress={() => onPress(index)}
            style={styles.toast}
          >
            <View style={styles.badge}>
              <Text style={[styles.bold, { color: Colors.backgroundColor }]}>!</Text>
            </View>
            <View style={styles.fill}>
              <Text style={styles.bold}>{title.toUpperCase()}</Text>
              <Text style={styles.text}>{text}</Text>
            </View>
            <Text style={[styles.bold, { color: Colors.goldColor }]}>DISMISS</Text>
          </TouchableWithoutFeedback>
        ))}
      </ScrollView>
    </View>
  )
}

/**
 * The list is as high as its toasts, up to 40% of the parent, and scrolls beyond that. At a scale
 * of 1, a width of 600 holds two toasts, as 270 + 1 + 270 = 541, and both grow to fill the row.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  list: { flexGrow: 0, maxHeight: '40%', backgroundColor: Colors.backgroundColor },
  toasts: { flexDirection: 'row', flexWrap: 'wrap', gap: scaleFactor, paddingTop: scaleFactor },
  // Two toasts fit side by side on a phone held sideways.
  toast: {
    flexGrow: 1,
    flexBasis: 270 * scaleFactor,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10 * scaleFactor,
    minHeight: 48 * scaleFactor,
    paddingVertical: 4 * scaleFactor,
    paddingHorizontal: 10 * scaleFactor,
    backgroundColor: 'rgba(56, 56, 56, 0.65)',
  },
  badge: {
    width: 18 * scaleFactor,
    height: 18 * scaleFactor,
    borderRadius: 9 * scaleFactor,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.goldColor,
  },
  bold: bold('smallText'),
  text: plain('smallText'),
})
