/*
 * Turns a trip that is not yet under way into a column of stop cards joined by short lines. It
 * reads the steps from the trip's progress, looks up each stop in the config, and has no buttons
 * for tasks.
 */
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { Colors, scaleFactor } from 'app/ui/theme'
import { Fragment, memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { DetailsLink } from './DetailsLink'
import { ProNumber } from './ProNumber'
import { Card } from './StepCards'
import { StopFacts } from './StopFacts'

/** Shows the stops of a later trip. */
export const PlannedTrip = memo(function PlannedTrip({
  trip: { config, progress },
}: {
  trip: TripWorkflow
}) {
  // A trip without progress gives no stops. Steps of other types and stops that the config doesn't
  // know are dropped, because flatMap removes empty arrays.
  const stops = (progress?.steps ?? []).flatMap(step =>
    step.type === 'stop' ? (config.findWaypoint(step.waypointId) ?? []) : [],
  )
  // Three stops give ORIGIN, undefined and DESTINATION. For undefined, StopFacts falls back to its
  // own title.
  const getTitle = (index: number) => {
    if (stops.length < 2) return undefined
    if (index === 0) return 'ORIGIN'
    return index === stops.length - 1 ? 'DESTINATION' : undefined
  }
  return (
    <View>
      {stops.map((stop, index) => (
        // A trip can come to the same stop twice.
        // biome-ignore lint/suspicious/noArrayIndexKey: the order is the trip's
        <Fragment key={index}>
          {index > 0 && <View style={styles.link} />}
          <Card>
            <ProNumber text={stop.proNumber} />
            <StopFacts stop={stop} title={getTitle(index)} />
            <DetailsLink text="VIEW CUSTOMER DETAILS" stop={stop} config={config} />
          </Card>
        </Fragment>
      ))}
    </View>
  )
})

const styles = StyleSheet.create({
  link: {
    alignSelf: 'center',
    width: 2 * scaleFactor,
    height: 14 * scaleFactor,
    backgroundColor: Colors.offWhiteColor,
  },
})
