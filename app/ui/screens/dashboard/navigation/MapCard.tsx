/*
 * Lays out a card whose text scrolls while its buttons stay in place. The caller supplies the
 * icon, texts and buttons, and the card holds no state of its own. Changes to its content are
 * announced politely by screen readers.
 */
import { WideButton, type WideButtonProps } from 'app/ui/screens/shared/WideButton'
import { bold, Colors, plain, scaleFactor } from 'app/ui/theme'
import type { ReactElement, ReactNode } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'

interface MapCardProps {
  icon: ReactElement
  title: string
  text: string
  /** Appears below the text and scrolls with it. */
  details?: ReactNode
  /** The buttons, which are always visible. */
  children: ReactNode
}

/** Shows what the driver can do next, on top of the map. */
export const MapCard = ({ icon, title, text, details, children }: MapCardProps) => (
  <View aria-live="polite" style={styles.card}>
    <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
      <View style={styles.head}>
        {icon}
        <Text role="heading" maxFontSizeMultiplier={1.4} style={styles.title}>
          {title}
        </Text>
      </View>
      <View style={styles.divider} />
      <Text style={styles.text}>{text}</Text>
      {details}
    </ScrollView>
    {children}
  </View>
)

/**
 * The props are spread after the radius, so a caller can still pass its own borderRadius.
 */
export const MapCardButton = (props: WideButtonProps) => (
  <WideButton borderRadius={6 * scaleFactor} {...props} />
)

/**
 * Both the card and its scroll view may shrink. When height is short, the scroll view gives way
 * and the buttons below it keep their size. Without growth, a short text doesn't stretch the
 * scroll view.
 */
const styles = StyleSheet.create({
  card: {
    flexShrink: 1,
    gap: 10 * scaleFactor,
    padding: 12 * scaleFactor,
    borderRadius: 8 * scaleFactor,
    backgroundColor: Colors.mapPanelColor,
  },
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 10 * scaleFactor },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 * scaleFactor },
  title: { ...bold('largeText', Colors.pureWhiteColor), flex: 1 },
  divider: { height: scaleFactor, backgroundColor: Colors.offWhiteSemiTransColor },
  text: plain('normalText', Colors.pureWhiteColor),
})
