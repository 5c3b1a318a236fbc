/*
 * Draws the row for a drive between two stops and decides which of its parts apply. The step's
 * route supplies the estimate; if there is none, a button lets the driver request one. Phase,
 * geofence and map state determine the control, and its text serves as the button's label and as
 * the command for `useDriveControl`. Past drives show neither estimate nor estimate button.
 */
import { calcualteRouteForStepWithBusy } from 'app/actions/tripWorkflow'
import { formatDistance, formatTravelTime } from 'app/core/formatTravel'
import { getLogger } from 'app/core/logging'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { findDriveUnderWay } from 'app/models/tripWorkflow/currentStep'
import type { DriveStep } from 'app/models/tripWorkflow/tripSteps'
import { chooseDriveControl, type ShownStep } from 'app/models/tripWorkflow/tripTimeline'
import { isMapUsable } from 'app/reducers/mapping'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { RequirementWarning } from 'app/ui/screens/shared/tripStep/RequirementWarning'
import { useSurroundings } from 'app/ui/screens/shared/tripStep/useSurroundings'
import { bold, Colors, scaleFactor, semibold } from 'app/ui/theme'
import { use } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { RailDot } from './RailDot'
import { RowButton } from './RowButton'
import { TaskLines } from './TaskLines'
import { TripControlsContext } from './TripControls'
import { useDriveControl } from './useDriveControl'

const logger = getLogger('app.ui.screens.dashboard.TripWorkflow')

interface DriveRowProps {
  trip: TripWorkflow
  shown: ShownStep & { step: DriveStep }
  showsCompleted: boolean
}

/** Shows the drive from one card to the next: how long it takes, and buttons to start or end it. */
export function DriveRow({ trip, shown, showsCompleted }: DriveRowProps) {
  const { step, phase } = shown
  const { hasVehicle } = useSurroundings()
  const isUsable = useAppSelector(state => isMapUsable(state.mapping))
  // Judged by the drive's destination, not by the stop where it starts.
  const isNear = useAppSelector(state =>
    state.tripWorkflow.geofencedWaypointIds.has(step.toWaypointId),
  )
  // May be empty, in which case the row has neither a button nor a warning about the vehicle.
  const control = chooseDriveControl(shown, { isNear, isMapUsable: isUsable })
  const press = useDriveControl(trip, step, hasVehicle)
  const isPast = phase === 'past'
  // Without a route both values become null. They are compared with null rather than tested for
  // truth, so an estimate of 0 seconds is still shown as a time and doesn't bring back the button.
  const { totalTravelDuration: seconds = null, totalTravelDistance: metres = null } =
    step.route ?? {}
  return (
    <View style={styles.drive}>
      <View style={styles.row}>
        <RailDot kind={isPast ? 'done' : 'drive'} />
        <Text style={styles.label}>Drive</Text>
        {!isPast && (
          <View style={styles.estimate}>
            {seconds === null ? (
              <EstimateButton trip={trip} shown={shown} />
            ) : (
              <Text style={styles.time}>{formatTravelTime(seconds)}</Text>
            )}
            {metres !== null && <Text style={styles.distance}>{formatDistance(metres)}</Text>}
          </View>
        )}
        {control && (
          <RowButton text={control} width={128 * scaleFactor} onPress={() => press(control)} />
        )}
      </View>
      {control && control !== 'COMPLETE DRIVE' && !hasVehicle && (
        <View style={styles.indented}>
          <RequirementWarning
            text={`Need Vehicle Connection to ${control === 'ARRIVED' ? 'Confirm Arrival' : 'Drive'}`}
          />
        </View>
      )}
      {showsCompleted && (
        <TaskLines trip={trip} shown={{ ...shown, phase: 'past' }} showsCompleted />
      )}
    </View>
  )
}

/** Shows a button for calculating how long the drive takes, unless the driver is being guided. */
function EstimateButton({ trip, shown: { index } }: Pick<DriveRowProps, 'trip' | 'shown'>) {
  const dispatch = useAppDispatch()
  const { attempt } = use(TripControlsContext)
  // All three conditions must hold: the map is usable, no guidance is running and no drive of the
  // active trip is under way.
  const canCalculate = useAppSelector(
    ({ mapping, tripWorkflow }) =>
      isMapUsable(mapping) &&
      !mapping.isNavigating &&
      !findDriveUnderWay(tripWorkflow.activeWorkflow),
  )
  // Must stay below the hooks, because React needs them to run in the same order on every render.
  if (!canCalculate) return null
  // The action reports a failure in its result. It's turned into an exception here, so that
  // `attempt` receives a readable message while the technical reason goes to the log.
  const calculate = async () => {
    const { error } = await dispatch(calcualteRouteForStepWithBusy(trip, index))
    if (!error) return
    logger.debug(`no estimate for step ${index}: ${error}`)
    throw new Error('There was an error when calculating the route for an estimate.')
  }
  return (
    <RowButton
      text="ESTIMATE"
      width={100 * scaleFactor}
      bgColor={Colors.listItemColors.background}
      textColor={Colors.goldColor}
      onPress={() => attempt(calculate)}
    />
  )
}

const styles = StyleSheet.create({
  drive: { paddingHorizontal: 12 * scaleFactor },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10 * scaleFactor,
    minHeight: 60 * scaleFactor,
  },
  label: bold('normalText'),
  estimate: { flex: 1 },
  time: bold('normalText', Colors.greenColor),
  distance: semibold('smallText'),
  indented: { paddingLeft: 36 * scaleFactor, paddingBottom: 10 * scaleFactor },
})
