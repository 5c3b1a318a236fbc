/*
 * Lays out an icon, a text that takes up the free width, and optional content after it. `style` is
 * applied after the default text style, so it can override it.
 */
import { FontAwesomeIcon, type FontAwesomeName } from 'app/ui/components/GlyphIcons'
import { Colors, plain, scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, Text, type TextStyle, View } from 'react-native'

interface EventLineProps {
  icon: FontAwesomeName
  /** Cuts the text off after one line. */
  isShort?: boolean
  style?: StyleProp<TextStyle>
  children: ReactNode
  /** Shown at the right end. */
  end?: ReactNode
}

/** Shows one detail of an event with its icon. */
export function EventLine({ icon, isShort = false, style, children, end }: EventLineProps) {
  return (
    <View style={styles.line}>
      <View style={styles.icon}>
        <FontAwesomeIcon name={icon} size={iconSize} color={Colors.offWhiteColor} />
      </View>
      <Text numberOfLines={isShort ? 1 : undefined} style={[styles.text, style]}>
        {children}
      </Text>
      {end}
    </View>
  )
}

const iconSize = Math.round(12 * scaleFactor)

/**
 * The icon's box has a fixed width, so the texts of successive lines start at the same position
 * even if their icons differ in width.
 */
const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 5 * scaleFactor },
  icon: { width: iconSize, alignItems: 'center' },
  text: { ...plain('smallText'), flex: 1 },
})
