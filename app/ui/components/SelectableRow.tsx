/*
 * Draws a row with a slot for a check mark and content that the caller renders through a function,
 * which lets the content follow the selection's text color. The row keeps no selection of its own.
 * A selected row stays pressable, so the handler can be called for an entry that is already
 * picked.
 */
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { CheckedIcon } from './Icons'
import { TouchableOpacity } from './Touchables'

export interface SelectableRowProps {
  isSelected?: boolean
  /** If missing, the row only shows its content. */
  onPress?: PressAction
  /** Receives the text color. */
  children: (color: string) => ReactNode
}

/** Shows an entry of a list from which the driver picks one. */
export function SelectableRow({ isSelected = false, onPress, children }: SelectableRowProps) {
  const { selectedText, unselectedText } = Colors.listItemColors
  const color = isSelected ? selectedText : unselectedText
  return (
    <TouchableOpacity
      role="radio"
      aria-checked={isSelected}
      disabled={!onPress}
      onPress={onPress}
      style={[styles.row, isSelected && { borderColor: color }]}
    >
      <View style={styles.mark}>
        {isSelected && <CheckedIcon tintColor={color} width={markSize} height={markSize} />}
      </View>
      <View style={styles.content}>{children(color)}</View>
    </TouchableOpacity>
  )
}

/**
 * Sets both the slot's width and the icon's size, so the content doesn't move when the mark
 * appears.
 */
const markSize = Math.round(14 * scaleFactor)

/**
 * The border is there in both states and selection changes only its color, so the row's size stays
 * the same.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10 * scaleFactor,
    minHeight: 60 * scaleFactor,
    paddingVertical: 8 * scaleFactor,
    paddingHorizontal: 10 * scaleFactor,
    borderWidth: scaleFactor,
    borderRadius: 3 * scaleFactor,
    borderColor: Colors.transparentColor,
    backgroundColor: Colors.listItemColors.background,
  },
  mark: { width: markSize },
  content: { flex: 1 },
})
