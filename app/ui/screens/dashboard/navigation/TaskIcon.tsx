/*
 * Turns the name of an icon into a white icon of a fixed size. The steering wheel is a component
 * of its own, so it is handled before the other names are looked up among the font's glyphs.
 */
import { FontAwesomeIcon, type FontAwesomeName } from 'app/ui/components/GlyphIcons'
import { SteeringWheelIcon } from 'app/ui/components/Icons'
import { Colors, scaleFactor } from 'app/ui/theme'

/**
 * The keys are plain strings, because the names come from outside. An unknown name gives
 * undefined, and nothing is drawn.
 */
const glyphs = new Map<string, FontAwesomeName>([
  ['new_trip', 'road'],
  ['trip_config', 'gear'],
  ['inspection', 'wrench'],
  ['finished_loading', 'arrow-circle-down'],
  ['departed', 'arrow-right'],
  ['empty', 'arrow-circle-up'],
  ['end_trip', 'flag-checkered'],
  ['generic_form', 'file-text-o'],
])

const size = 34 * scaleFactor
const color = Colors.pureWhiteColor

/** Shows the icon that the trip's plan names, or nothing if there is no such icon. */
export function TaskIcon({ name }: { name: string | null }) {
  if (name === 'start_driving') {
    return <SteeringWheelIcon tintColor={color} width={size} height={size} />
  }
  const glyph = glyphs.get(name ?? '')
  return glyph ? <FontAwesomeIcon name={glyph} size={size} color={color} /> : null
}
