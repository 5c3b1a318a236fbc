/*
 * Draws a text link that opens the details of a stop through the handler in `TripControlsContext`.
 * If the plan has no details for the stop, the link stays visible but is gray and can't be
 * pressed.
 */
import type { TripWorkflowConfig } from 'app/models/ModelRegistry'
import { getStopName, hasDetails } from 'app/models/tripWorkflow/stopTexts'
import type { TripWorkflowWaypoint } from 'app/models/tripWorkflow/TripWorkflowWaypoint'
import { TextButton } from 'app/ui/components/TextButton'
import { bold, Colors, scaleFactor } from 'app/ui/theme'
import { use } from 'react'
import { StyleSheet } from 'react-native'
import { TripControlsContext } from './TripControls'

interface DetailsLinkProps {
  text: string
  stop: TripWorkflowWaypoint
  /**
   * Passed on together with the stop's id, so it must be the plan that contains the stop.
   */
  config: TripWorkflowConfig
  /** True on a white card. */
  isLight?: boolean
}

/** Shows a link to everything that the trip's plan says about a stop. */
export function DetailsLink({ text, stop, config, isLight = false }: DetailsLinkProps) {
  const { onDetails } = use(TripControlsContext)
  const isDisabled = !hasDetails(stop)
  return (
    <TextButton
      text={text}
      aria-label={`${text}: ${getStopName(stop) ?? ''}`}
      textStyle={[styles.text, isLight && styles.dark, isDisabled && styles.disabled]}
      paddingVertical={13 * scaleFactor}
      minWidth={0}
      disabled={isDisabled}
      onPress={() => onDetails(config, { waypointId: stop.id })}
    />
  )
}

/**
 * The order in `textStyle` matters, as later styles win: gray overrides both gold and the dark
 * color of a light card.
 */
const styles = StyleSheet.create({
  text: bold('smallText', Colors.goldColor),
  dark: { color: Colors.textColor, textDecorationLine: 'underline' },
  disabled: { color: Colors.grayTextColor },
})
