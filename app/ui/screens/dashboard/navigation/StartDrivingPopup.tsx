/*
 * Draws the card that starts the drive to the next waypoint, or completes it when the store
 * already lists that waypoint among the geofenced ones. This one test picks the title, text,
 * button label and action together, so the wording and the dispatched action always match. The
 * travel time, distance and arrival appear only before the truck is there and only when the route
 * has a duration. The drive button needs a vehicle connection, and its action runs through the
 * attempt function that the caller passes in.
 */
import { autoArriveAtDestination, startDriving } from 'app/actions/tripWorkflow'
import { formatDistance, formatTravelTime } from 'app/core/formatTravel'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { formatCity } from 'app/models/tripWorkflow/stopTexts'
import type { TripWorkflowWaypoint } from 'app/models/tripWorkflow/TripWorkflowWaypoint'
import type { DriveStep } from 'app/models/tripWorkflow/tripSteps'
import { getCarrierZone } from 'app/reducers/carrier'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { RequirementWarning } from 'app/ui/screens/shared/tripStep/RequirementWarning'
import { StopPin } from 'app/ui/screens/shared/tripStep/StopPin'
import { useSurroundings } from 'app/ui/screens/shared/tripStep/useSurroundings'
import { bold, Colors, plain, scaleFactor } from 'app/ui/theme'
import { useCallback } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Counter } from '../Counter'
import { formatArrival } from './formatArrival'
import { MapCard, MapCardButton } from './MapCard'
import { TaskIcon } from './TaskIcon'

interface StartDrivingPopupProps {
  trip: TripWorkflow
  /**
   * Its route may be missing or lack a duration. The card then leaves out the travel details, but
   * the drive can still be started.
   */
  drive: DriveStep
  /** True if there are optional tasks left at the current stop. */
  leavesTasks: boolean
  onTrip: PressAction
  /** Runs the action, and shows the driver an error if it fails. */
  attempt: (action: () => unknown) => Promise<void>
}

/** Offers to start the drive to the next stop, or to complete it if the truck is already there. */
export function StartDrivingPopup({
  trip,
  drive: { toWaypointId, route },
  leavesTasks,
  onTrip,
  attempt,
}: StartDrivingPopupProps) {
  const dispatch = useAppDispatch()
  const { hasVehicle } = useSurroundings()
  // This is read from the store on every state change, so an open card switches from starting to
  // completing as soon as the waypoint's ID enters the set. The selector returns a boolean, so
  // other changes to the set don't redraw the card.
  const isThere = useAppSelector(state => state.tripWorkflow.geofencedWaypointIds.has(toWaypointId))
  const { title, text, button, action } = isThere ? complete : start
  // If no waypoint is found, the card has no details, but its button still works, because the
  // action is created without a waypoint.
  const destination = trip.config.findWaypoint(toWaypointId)
  // A missing route and a missing duration both become null. The check below compares with null
  // rather than testing for a truthy value, so a duration of 0 is still shown.
  const seconds = route?.totalTravelDuration ?? null
  return (
    <MapCard
      icon={<TaskIcon name="start_driving" />}
      title={title}
      text={leavesTasks ? `${text} (There are still optional tasks left at current stop.)` : text}
      details={
        destination && (
          <>
            <Destination stop={destination} />
            {!isThere && seconds !== null && (
              <Travel
                seconds={seconds}
                metres={route?.totalTravelDistance ?? null}
                destination={destination}
              />
            )}
          </>
        )
      }
    >
      {leavesTasks && <MapCardButton isOutlined text="REVIEW YOUR TRIP" onPress={onTrip} />}
      <MapCardButton
        text={button}
        disabled={!hasVehicle}
        onPress={() => attempt(() => dispatch(action()))}
      />
      {!hasVehicle && <RequirementWarning text="Need Vehicle Connection to Drive" />}
    </MapCard>
  )
}

/**
 * This and the object below need the same four keys, because the popup destructures whichever one
 * it picks. They hold the action creators themselves, so a new action is created at each press.
 */
const start = {
  title: 'Start Driving!',
  text: 'When you are ready to start driving, click the button to confirm and we will help navigate you to your destination.',
  button: 'START DRIVING',
  action: startDriving,
}
const complete = {
  title: 'Complete Drive',
  text: 'You current location indicates you are already at the next stop. Click the button to complete the drive to that stop.',
  button: 'COMPLETE DRIVE',
  action: autoArriveAtDestination,
}

function Destination({ stop: { marker, address, description } }: { stop: TripWorkflowWaypoint }) {
  // Without an address there are no lines, and the description serves as the name. An empty street
  // or city is dropped, so that it leaves no blank line. The name falls back with || so that an
  // empty name is replaced too.
  const lines = address ? [address.street, formatCity(address)].filter(Boolean) : []
  return (
    <View style={styles.destination}>
      <StopPin marker={marker} />
      <View style={styles.lines}>
        <Text style={styles.name}>{address?.name || description}</Text>
        {lines.map(line => (
          <Text key={line} style={styles.line}>
            {line}
          </Text>
        ))}
      </View>
    </View>
  )
}

interface TravelProps {
  seconds: number
  /**
   * Null hides only the distance. The time and the arrival depend on the seconds alone.
   */
  metres: number | null
  destination: TripWorkflowWaypoint
}

function Travel({ seconds, metres, destination }: TravelProps) {
  const carrierZone = useAppSelector(getCarrierZone)
  // The arrival is given in local time at the destination, which may differ from the time where
  // the truck is now.
  const timezone = destination.getZone(carrierZone)
  // The clock is read at each call, so the arrival moves on while the driver waits: an hour's
  // drive gives 11:00 at 10:00, but 11:05 at 10:05. The function stays the same until the duration
  // or the zone changes.
  const getText = useCallback(
    () => formatArrival(Date.now(), seconds, timezone),
    [seconds, timezone],
  )
  return (
    <View style={styles.travel}>
      <Text style={styles.time}>{formatTravelTime(seconds)}</Text>
      {metres !== null && <Text style={styles.name}>{formatDistance(metres)}</Text>}
      <Text style={styles.name}>
        <Counter getText={getText} stepMs={5000} />
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  destination: { flexDirection: 'row', alignItems: 'center', gap: 10 * scaleFactor },
  lines: { flex: 1 },
  name: bold('normalText', Colors.pureWhiteColor),
  line: plain('smallText', Colors.pureWhiteColor),
  travel: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    columnGap: 10 * scaleFactor,
  },
  time: bold('largeText', Colors.greenColor),
})
