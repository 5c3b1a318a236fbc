/*
 * Draws a button that consists of an icon alone, so `label` is what a screen reader has to go by,
 * and the step itself is left to the caller's `onPress`.
 */
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { Colors, Scaling, scaleFactor } from 'app/ui/theme'

interface IconStepProps {
  name: 'chevron-left' | 'chevron-right' | 'minus' | 'plus'
  label: string
  onPress: () => void
}

/** Shows a button that goes one step back or forward. */
export function IconStep({ name, label, onPress }: IconStepProps) {
  return (
    <TouchableOpacity aria-label={label} onPress={onPress} style={style}>
      <FontAwesomeIcon name={name} size={Scaling.fontSizes.largeText} color={Colors.goldColor} />
    </TouchableOpacity>
  )
}

/**
 * The full height makes the whole header row pressable, but it needs a parent with a set height,
 * which Calendar and Clock provide through `rowHeight`.
 */
const style = {
  width: 48 * scaleFactor,
  height: '100%',
  alignItems: 'center',
  justifyContent: 'center',
} as const
