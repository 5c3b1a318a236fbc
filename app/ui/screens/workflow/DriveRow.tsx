import {
  arriveAtDestination,
  autoArriveAtDestination,
  calcualteRouteForStepWithBusy,
  startDriving,
} from 'app/actions/tripWorkflow'
import { getLogger } from 'app/core/logging'
import { formatDistance, formatTravelTime } from 'app/core/mappingUtils'
import type { TripWorkflow } from 'app/models/ModelRegistry'
import { findDriveUnderWay } from 'app/models/trips/currentStep'
import { getStopName } from 'app/models/trips/stopTexts'
import type { DriveStep } from 'app/models/trips/tripSteps'
import {
  chooseDriveControl,
  type DriveControl,
  type ShownStep,
} from 'app/models/trips/tripTimeline'
import { isMapUsable } from 'app/reducers/mapping'
import { Button, type ButtonProps } from 'app/ui/components/Button'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { use } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Dot } from './Dot'
import { RequirementWarning } from './RequirementWarning'
import { TaskLines } from './TaskLines'
import { TripControlsContext } from './TripControls'
import { useSurroundings } from './useSurroundings'

const logger = getLogger('app.ui.screens.dashboard.TripWorkflow')

interface DriveRowProps {
  trip: TripWorkflow
  shown: ShownStep & { step: DriveStep }
  showsCompleted: boolean
}

/** The way from one card to the next: how long it takes, and its begin and end. */
export function DriveRow({ trip, shown, showsCompleted }: DriveRowProps) {
  const { step, standing } = shown
  const { hasVehicle } = useSurroundings()
  const isUsable = useAppSelector(state => isMapUsable(state.mapping))
  const isNear = useAppSelector(state =>
    state.tripWorkflow.geofencedWaypointIds.has(step.toWaypointId),
  )
  const control = chooseDriveControl(shown, { isNear, isMapUsable: isUsable })
  const press = useDriveControl(trip, step, hasVehicle)
  const isPast = standing === 'past'
  const { totalTravelDuration: seconds = null, totalTravelDistance: metres = null } =
    step.route ?? {}
  return (
    <View style={styles.drive}>
      <View style={styles.row}>
        <View style={styles.rail}>
          <View style={styles.link} />
          <Dot kind={isPast ? 'done' : 'drive'} />
          <View style={styles.link} />
        </View>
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
          <SmallButton text={control} width={128 * scaleFactor} onPress={() => press(control)} />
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
        <TaskLines trip={trip} shown={{ ...shown, standing: 'past' }} showsCompleted />
      )}
    </View>
  )
}

/** Nothing is calculated while the driver is guided. */
function EstimateButton({ trip, shown: { index } }: Pick<DriveRowProps, 'trip' | 'shown'>) {
  const dispatch = useAppDispatch()
  const { attempt } = use(TripControlsContext)
  const canCalculate = useAppSelector(
    ({ mapping, tripWorkflow }) =>
      isMapUsable(mapping) &&
      !mapping.isNavigating &&
      !findDriveUnderWay(tripWorkflow.activeWorkflow),
  )
  if (!canCalculate) return null
  const calculate = async () => {
    const { error } = await dispatch(calcualteRouteForStepWithBusy(trip, index))
    if (!error) return
    logger.debug(`no estimate for step ${index}: ${error}`)
    throw new Error('There was an error when calculating the route for an estimate.')
  }
  return (
    <SmallButton
      text="ESTIMATE"
      width={92 * scaleFactor}
      isQuiet
      onPress={() => attempt(calculate)}
    />
  )
}

const SmallButton = ({ isQuiet = false, ...props }: ButtonProps & { isQuiet?: boolean }) => (
  <Button
    {...props}
    height={44 * scaleFactor}
    borderRadius={6 * scaleFactor}
    fontSize={Scaling.fontSizes.smallText}
    {...(isQuiet && { bgColor: Colors.listItemColors.background, textColor: Colors.goldColor })}
  />
)

/** Each press is confirmed, as the dispatcher hears of it. */
function useDriveControl(trip: TripWorkflow, { toWaypointId }: DriveStep, hasVehicle: boolean) {
  const dispatch = useAppDispatch()
  const { ask, attempt, onGoToDashboard } = use(TripControlsContext)
  const isNavigating = useAppSelector(state => state.mapping.isNavigating)
  const name = getStopName(trip.config.findWaypoint(toWaypointId)) ?? 'the destination'
  const arrive = isNavigating ? arriveAtDestination : autoArriveAtDestination

  const questions: Record<DriveControl, { text: string; need: string; action: () => unknown }> = {
    'START DRIVING': {
      text: 'Are you ready to start driving?',
      need: 'You cannot enter navigation without a connected vehicle. Please connect to your vehicle before you start driving.',
      action: async () => {
        await dispatch(startDriving())
        return onGoToDashboard()
      },
    },
    'COMPLETE DRIVE': {
      text: 'Your current location indicates you are already at the next stop. Would you like to complete the drive to that stop?',
      need: 'You cannot complete the drive without a connected vehicle. Please connect to your vehicle before completing the drive.',
      action: () => dispatch(autoArriveAtDestination()),
    },
    ARRIVED: {
      text: `Have you arrived at ${name}?`,
      need: 'You cannot confirm your arrival at a stop without a connected vehicle. Please connect to your vehicle before confirming your arrival.',
      action: () => dispatch(arrive()),
    },
  }
  return (control: DriveControl) => {
    const { text, need, action } = questions[control]
    if (!hasVehicle) return ask({ isSerious: true, title: 'Need Vehicle Connection', text: need })
    ask({ text, answers: { no: 'NO', yes: 'YES', onYes: () => attempt(action) } })
  }
}

const { normalText, smallText } = Scaling.fontSizes

const styles = StyleSheet.create({
  drive: { paddingHorizontal: 12 * scaleFactor },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10 * scaleFactor,
    minHeight: 60 * scaleFactor,
  },
  rail: { alignSelf: 'stretch', alignItems: 'center', width: 26 * scaleFactor },
  link: { flex: 1, width: 2 * scaleFactor, backgroundColor: Colors.offWhiteColor },
  label: { ...CommonStyles.sansBold, color: Colors.whiteColor, fontSize: normalText },
  estimate: { flex: 1 },
  time: { ...CommonStyles.sansBold, color: Colors.greenColor, fontSize: normalText },
  distance: { ...CommonStyles.sansSemibold, color: Colors.whiteColor, fontSize: smallText },
  indented: { paddingLeft: 36 * scaleFactor, paddingBottom: 10 * scaleFactor },
})
