/*
 * Gives the gallery's sections their common layout. A `Section` draws a heading with a line below
 * it and stacks its children; these are usually `Specimens`, which put a caption above a group of
 * controls. Neither holds state, and both leave the children as they are.
 */
import { Spacer } from 'app/ui/components/Spacer'
import { bold, Colors, CommonStyles, fontSizes, scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'

export function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={styles.section}>
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      <Spacer height={scaleFactor} color={Colors.goldColor} />
      {children}
    </View>
  )
}

interface SpecimensProps {
  /**
   * The caption, shown as it is. It often names several components or describes the states.
   */
  name: string
  /** Shows the controls side by side instead of below each other. */
  row?: boolean
  children: ReactNode
}

/** Shows one control in its different states. */
export function Specimens({ name, row = false, children }: SpecimensProps) {
  return (
    <View style={styles.specimens}>
      <Text style={styles.name}>{name}</Text>
      <View style={row ? styles.row : styles.column}>{children}</View>
    </View>
  )
}

/**
 * Distances between children come from `gap`, so the controls need no margins of their own. A row
 * wraps, which keeps long lists such as the icons within the width.
 */
const styles = StyleSheet.create({
  section: { gap: 12 * scaleFactor, marginBottom: 32 * scaleFactor },
  title: bold('largerText', Colors.goldColor),
  specimens: { gap: 6 * scaleFactor },
  name: {
    ...CommonStyles.robotoMono,
    color: Colors.lightGrayTextColor,
    fontSize: fontSizes.smallerText,
  },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10 * scaleFactor },
  column: { gap: 8 * scaleFactor },
})
