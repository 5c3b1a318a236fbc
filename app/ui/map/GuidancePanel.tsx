/*
 * Lays out the guidance in one row of fixed height: itinerary button, turn with its distance,
 * instruction, and a stop button if stopping is allowed. The current maneuver comes from the
 * store, and composeManeuverInstruction splits it into the text, the distance and the icon name. A
 * narrow panel uses smaller buttons and a slimmer turn column, which leaves more width for the
 * instruction.
 */
import { stopNavigation } from 'app/actions/mapping'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { IconButton } from 'app/ui/components/IconButton'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { bold, Colors, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { composeManeuverInstruction } from './composeManeuverInstruction'
import { ManeuverIcon } from './ManeuverIcon'

/**
 * The panel's own style uses this value too, so a layout that reserves space with it stays in step
 * with the panel.
 */
export const guidancePanelHeight = 72 * scaleFactor

interface GuidancePanelProps {
  /** True for a small panel, which uses most of its space for the next turn. */
  isNarrow: boolean
  /** Null disables the button. */
  onItinerary: PressAction | null
  /** If false, the carrier decides when the navigation ends. */
  canStop: boolean
}

/**
 * Shows the next turn, readable at a glance, between buttons for the itinerary and for stopping.
 */
export function GuidancePanel({ isNarrow, onItinerary, canStop }: GuidancePanelProps) {
  const dispatch = useAppDispatch()
  const maneuver = useAppSelector(state => state.mapping.currentManeuver)
  // Selecting a boolean means that changes within the route don't render the panel again, only its
  // arrival or removal.
  const hasRoute = useAppSelector(state => state.mapping.routeInfo !== null)
  const { instruction, distanceStr, icon } = composeManeuverInstruction(maneuver)
  // The instruction alone is flexible, so it takes the width that the other parts leave, and more
  // if there is no stop button. Long text shrinks to fit three lines. A screen reader announces a
  // new instruction when it has finished speaking.
  return (
    <View style={styles.panel}>
      <IconButton
        {...(isNarrow ? narrowButton : smallButton)}
        text="ITINERARY"
        image={<FontAwesomeIcon name="list-ul" size={22 * scaleFactor} color={Colors.whiteColor} />}
        disabled={!hasRoute || !onItinerary}
        onPress={onItinerary ?? undefined}
      />
      <View style={[styles.turn, isNarrow && styles.narrow]}>
        <ManeuverIcon turn={icon} size={36 * scaleFactor} tintColor={Colors.greenColor} />
        {distanceStr ? (
          <Text maxFontSizeMultiplier={largestText} style={styles.distance}>
            {distanceStr}
          </Text>
        ) : null}
      </View>
      <Text
        numberOfLines={3}
        adjustsFontSizeToFit
        maxFontSizeMultiplier={isNarrow ? 1 : largestText}
        aria-live="polite"
        style={styles.instruction}
      >
        {instruction}
      </Text>
      {canStop && (
        <IconButton
          {...(isNarrow ? narrowButton : smallButton)}
          text="STOP NAV"
          image={<FontAwesomeIcon name="times" size={22 * scaleFactor} color={Colors.whiteColor} />}
          onPress={() => dispatch(stopNavigation())}
        />
      )}
    </View>
  )
}

/**
 * Limits how much the text grows with the system's text size, because the map can't spare more
 * height.
 */
const largestText = 1.2

/**
 * The label doesn't grow with the system's text size, because the button around it has a fixed
 * size.
 */
const smallButton = {
  width: 60 * scaleFactor,
  height: 60 * scaleFactor,
  fontSize: Scaling.fontSizes.smallerText10,
  color: Colors.whiteColor,
  maxFontSizeMultiplier: 1,
}

/**
 * The height stays at 60, so only width is saved: 14 for each button. With the turn column going
 * from 52 to 40, the instruction gains 40 when both buttons are shown.
 */
const narrowButton = {
  ...smallButton,
  width: 46 * scaleFactor,
  fontSize: Scaling.fontSizes.smallerText8,
}

/**
 * The minimum width of the turn column keeps the instruction from shifting when a short distance
 * appears or disappears, and digits of equal width keep the distance steady while it counts down.
 */
const styles = StyleSheet.create({
  panel: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4 * scaleFactor,
    height: guidancePanelHeight,
    paddingHorizontal: 4 * scaleFactor,
    borderRadius: 8 * scaleFactor,
    backgroundColor: Colors.mapPanelColor,
  },
  turn: { alignItems: 'center', minWidth: 52 * scaleFactor },
  narrow: { minWidth: 40 * scaleFactor },
  distance: { ...bold('normalText', Colors.greenColor), fontVariant: ['tabular-nums'] },
  instruction: { ...bold('normalText'), flex: 1 },
})
