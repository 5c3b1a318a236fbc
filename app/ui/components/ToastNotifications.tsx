import type { ToastNotification } from 'app/reducers/notifications'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { TouchableWithoutFeedback } from './Touchables'

interface ToastNotificationsProps {
  notifications: readonly ToastNotification[]
  /** Gets the position of the pressed toast. */
  onPress: (index: number) => unknown
  children?: ReactNode
}

/** Lays the toasts over the bottom of its content, the newest lowest. */
export function ToastNotifications({ notifications, onPress, children }: ToastNotificationsProps) {
  return (
    <View style={styles.fill}>
      {children}
      <View style={styles.toasts} pointerEvents="box-none" aria-live="polite">
        {notifications.map(({ title, text }, index) => (
          <TouchableWithoutFeedback
            // biome-ignore lint/suspicious/noArrayIndexKey: a toast is known by its place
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
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  // Opaque below the toasts, or the screen shines through their texts.
  toasts: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    backgroundColor: Colors.backgroundColor,
  },
  toast: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10 * scaleFactor,
    marginTop: scaleFactor,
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
  bold: {
    ...CommonStyles.sansBold,
    color: Colors.whiteColor,
    fontSize: Scaling.fontSizes.smallText,
  },
  text: {
    ...CommonStyles.openSansFont,
    color: Colors.whiteColor,
    fontSize: Scaling.fontSizes.smallText,
  },
})
