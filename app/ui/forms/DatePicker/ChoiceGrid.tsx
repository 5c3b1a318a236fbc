/*
 * Lays out choices as wrapping rows of radio buttons and reports the value of a pressed one. It
 * keeps no state: the mark moves when the parent passes a new `selected`. Calendar uses it with
 * texts as values and Clock with numbers.
 */
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { Colors, CommonStyles, scaleFactor, semibold } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

/**
 * `value` also serves as the React key, so it has to be unique within a grid.
 */
export interface Choice<T> {
  value: T
  text: string
  /**
   * Read aloud instead of `text`, for example a full date instead of '15'. Falls back to `text`.
   */
  label?: string
  disabled?: boolean
}

interface ChoiceGridProps<T> {
  /** Describes the choices to a screen reader. */
  label: string
  choices: readonly Choice<T>[]
  /**
   * Compared with `===`. If it matches no choice, no cell is marked, as when the calendar shows
   * another month than the selected one.
   */
  selected?: T
  columns: number
  rowHeight: number
  /** Number of empty cells before the first choice. */
  indent?: number
  onChoose: (value: T) => void
}

/** Shows choices in rows of equal cells, large enough for a thumb. */
export function ChoiceGrid<T extends string | number>({
  label,
  choices,
  selected,
  columns,
  rowHeight,
  indent = 0,
  onChoose,
}: ChoiceGridProps<T>) {
  // The cells have no explicit rows; they wrap once their widths add up to 100%. Seven columns
  // give about 14.29% each, and an indent of 3 becomes one spacer of about 42.86%, so the indent
  // has to stay below `columns`.
  const width = `${100 / columns}%` as const
  return (
    <View role="radiogroup" aria-label={label} style={styles.grid}>
      {indent > 0 && <View style={{ width: `${(100 * indent) / columns}%` }} />}
      {choices.map(({ value, text, label = text, disabled }) => {
        const isSelected = value === selected
        return (
          <TouchableOpacity
            key={value}
            role="radio"
            aria-checked={isSelected}
            aria-label={label}
            disabled={disabled}
            onPress={() => onChoose(value)}
            style={[styles.cell, { width, height: rowHeight }]}
          >
            <View style={[styles.choice, isSelected && styles.selected]}>
              <Text
                numberOfLines={1}
                // The rows can't get taller, because they already use the screen's height.
                maxFontSizeMultiplier={1.2}
                style={[
                  styles.text,
                  isSelected && styles.selectedText,
                  disabled && styles.disabled,
                ]}
              >
                {text}
              </Text>
            </View>
          </TouchableOpacity>
        )
      })}
    </View>
  )
}

/**
 * The gaps between the boxes are padding inside the touchable cells, so a press on a gap still
 * hits a choice.
 */
const styles = StyleSheet.create({
  grid: { alignSelf: 'stretch', flexDirection: 'row', flexWrap: 'wrap' },
  cell: { padding: 2 * scaleFactor },
  choice: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 3 * scaleFactor,
    backgroundColor: Colors.textInputColors.background,
  },
  selected: { backgroundColor: Colors.goldColor },
  text: semibold('largeText'),
  selectedText: { ...CommonStyles.sansBold, color: Colors.darkGrayColor },
  disabled: { opacity: 0.25 },
})
