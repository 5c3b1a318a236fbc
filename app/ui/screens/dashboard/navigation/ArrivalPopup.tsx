/*
 * Shows a card that asks the driver to confirm the arrival once the target of the current drive is
 * among the geofenced waypoints. The outer component finds the drive in the active trip, and the
 * inner one watches the geofence and holds the closed state. Confirming dispatches the arrival
 * through `attempt`, whereas closing just hides the card and leaves the trip as it is.
 */
import { arriveAtDestination } from 'app/actions/tripWorkflow'
import { findDriveUnderWay } from 'app/models/tripWorkflow/currentStep'
import type { DriveStep } from 'app/models/tripWorkflow/tripSteps'
import { getActiveTrip } from 'app/reducers/tripWorkflow'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { RequirementWarning } from 'app/ui/screens/shared/tripStep/RequirementWarning'
import { useSurroundings } from 'app/ui/screens/shared/tripStep/useSurroundings'
import { bold, Colors, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { MapCardButton } from './MapCard'

/** Asks the driver near the next stop whether the drive is over. */
export function ArrivalPopup() {
  const trip = useAppSelector(getActiveTrip)
  const drive = findDriveUnderWay(trip)
  // The key limits closing the question to this drive.
  return drive && <ArrivalQuestion key={`${trip!.id} ${drive.routeId}`} drive={drive} />
}

function ArrivalQuestion({ drive: { toWaypointId } }: { drive: DriveStep }) {
  const dispatch = useAppDispatch()
  // Without a vehicle the card still appears, but its button is disabled and a warning tells why.
  const { hasVehicle } = useSurroundings()
  const { prompt, attempt } = useNotice()
  // Survives leaving and entering the geofence again, so a closed question stays closed for the
  // rest of this drive.
  const [isClosed, setClosed] = useState(false)
  const isNear = useAppSelector(state => state.tripWorkflow.geofencedWaypointIds.has(toWaypointId))
  // Uses `||` instead of `??`, so that an empty name or description also falls through to the next
  // choice.
  const name = useAppSelector(state => {
    const stop = getActiveTrip(state)?.config.findWaypoint(toWaypointId)
    return stop?.address?.name || stop?.description || 'next stop'
  })
  // The prompt is outside the condition, so that it can still show after the card was closed or
  // the stop is no longer near.
  return (
    <>
      {isNear && !isClosed && (
        <View aria-live="polite" style={styles.card}>
          <View style={styles.head}>
            <Text
              role="heading"
              numberOfLines={3}
              style={styles.title}
            >{`Arrived at ${name}?`}</Text>
            <TouchableOpacity
              aria-label="Close"
              onPress={() => setClosed(true)}
              style={styles.close}
            >
              <FontAwesomeIcon name="times" size={22 * scaleFactor} color={Colors.pureWhiteColor} />
            </TouchableOpacity>
          </View>
          <MapCardButton
            text="I HAVE ARRIVED"
            disabled={!hasVehicle}
            onPress={() => attempt(() => dispatch(arriveAtDestination()))}
          />
          {!hasVehicle && <RequirementWarning text="Need Vehicle Connection to Confirm Arrival" />}
        </View>
      )}
      {prompt}
    </>
  )
}

const styles = StyleSheet.create({
  card: {
    alignSelf: 'stretch',
    gap: 8 * scaleFactor,
    padding: 12 * scaleFactor,
    paddingTop: 4 * scaleFactor,
    borderRadius: 8 * scaleFactor,
    backgroundColor: Colors.mapPanelColor,
  },
  head: { flexDirection: 'row', alignItems: 'center' },
  title: { ...bold('largeText', Colors.pureWhiteColor), flex: 1 },
  close: {
    width: 44 * scaleFactor,
    height: 44 * scaleFactor,
    alignItems: 'center',
    justifyContent: 'center',
    marginRight: -10 * scaleFactor,
  },
})
