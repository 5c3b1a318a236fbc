/*
 * Draws the bar below the map: the motion status on the left, the next step or a status text in
 * the middle, and the arrival on the right while navigating. getNextStep reduces the state to one
 * keyword, which Steps turns into buttons; without a keyword, the status of the trip or the
 * navigation is shown. If the carrier has the trip workflow, a touchable fills the bar behind
 * everything else. The views above it let touches through by means of pointerEvents, so a tap
 * beside the buttons opens the trip.
 */
import { cancelRouteSelection, startNavigationToSelectedRoute } from 'app/actions/mapping'
import { formatDistance, formatTravelTime } from 'app/core/formatTravel'
import { findDriveUnderWay } from 'app/models/tripWorkflow/currentStep'
import { getNavigationStatusDescription } from 'app/models/tripWorkflow/navigationStatus'
import { VehicleMotionStatus } from 'app/models/vehicle/connectionStatus'
import { getCarrierZone } from 'app/reducers/carrier'
import { getActiveTrip } from 'app/reducers/tripWorkflow'
import type { State } from 'app/types'
import { Button } from 'app/ui/components/Button'
import { EngineIcon } from 'app/ui/components/Icons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { bold, Colors, CommonStyles, plain, Scaling, scaleFactor, semibold } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { shallowEqual } from 'react-redux'
import { Counter } from '../Counter'
import { getTripTitle } from '../tripTitle'
import { Indicators, motionColors } from '../VehicleState'
import { formatArrival } from './formatArrival'

interface TaskBarProps {
  /**
   * Switches off the tap that opens the trip, and is passed on to the text of the navigation
   * status. The step buttons ignore it.
   */
  inMotion: boolean
  /** True if the map shows the list of turns. */
  isItinerary: boolean
  onTrip: PressAction
  /**
   * Used both to begin the download of the map and to resume a paused one.
   */
  onDownload: () => void
  onRoutingParams: () => unknown
  /** Clears the search field. */
  onCancel: () => void
}

/** Shows what the truck is doing, the next navigation step, and the arrival, below the map. */
export function TaskBar(props: TaskBarProps) {
  const isNavigating = useAppSelector(state => state.mapping.isNavigating)
  const hasTrips = useAppSelector(state => state.carrier?.isTripWorkflowEnabled ?? false)
  // Controls the touchable, the color of the handle and the hint together, so that the bar never
  // invites a tap that would do nothing.
  const isDisabled = props.inMotion || props.isItinerary
  return (
    <View style={styles.bar}>
      {hasTrips && (
        // This button is behind everything else, so that other buttons still receive their touches.
        <TouchableOpacity
          aria-label="Trip workflow"
          disabled={isDisabled}
          onPress={props.onTrip}
          style={StyleSheet.absoluteFill}
        />
      )}
      <MotionStatus />
      <View pointerEvents="box-none" style={styles.middle}>
        {hasTrips && (
          <View pointerEvents="none" style={[styles.handle, isDisabled && styles.disabledHandle]} />
        )}
        <View pointerEvents="box-none" style={styles.centre}>
          <Steps {...props} />
        </View>
        {hasTrips && (
          <View pointerEvents="none" style={styles.footer}>
            {!isDisabled && (
              <Text allowFontScaling={false} style={styles.hint}>
                TAP TO SEE TRIP WORKFLOW
              </Text>
            )}
          </View>
        )}
      </View>
      {isNavigating && <Arrival />}
    </View>
  )
}

function MotionStatus() {
  // For a user with isELogging set, the state of the vehicle is ignored and the status is Unknown.
  // Without a user, it comes from the vehicle and the device.
  const status = useAppSelector(({ vehicle, device, user }) =>
    user?.isELogging
      ? VehicleMotionStatus.Unknown
      : VehicleMotionStatus._fromState(vehicle, device),
  )
  // Needs the status from the selector above, so the order of the two matters. The color is looked
  // up with the same status, which keeps the icon and the text in agreement.
  const text = useAppSelector(({ device }) =>
    VehicleMotionStatus._toString(status, device.connectedTo),
  )
  const color = motionColors[status]
  return (
    <View pointerEvents="none" style={styles.side}>
      <EngineIcon tintColor={color} width={22 * scaleFactor} height={18 * scaleFactor} />
      <Text allowFontScaling={false} style={[styles.motion, { color }]}>
        {text}
      </Text>
      <Indicators />
    </View>
  )
}

/** Returns what the driver can do next with the map, or null if there is nothing. */
function getNextStep({ carrier, mapping }: State) {
  const { alternateRoutes, selectedAlternateRoute, selectedDestination } = mapping
  // The map data comes first, even for carriers with the trip workflow. A running download offers
  // no step at all, so the status is shown until it pauses or the data is no longer needed.
  if (mapping.isMapDownloadNeeded) {
    if (mapping.mapDownloadState === 'inProgress') return null
    return mapping.mapDownloadState === 'paused' ? 'resume' : 'download'
  }
  // With the trip workflow, the driver doesn't choose routes here, so the steps below are only for
  // other carriers.
  if (carrier?.isTripWorkflowEnabled || !mapping.isReady) return null
  if (mapping.isNavigating || mapping.isSearching) return null
  // Without a destination, this returns the empty selection itself, which Steps treats like null.
  // With a destination but no routes yet, the step is to calculate them.
  if (alternateRoutes.length === 0) return selectedDestination && 'calculate'
  // Once there are routes, one has to be selected before navigation can start. While routes are
  // being calculated again, both the start and the cancel button disappear.
  return selectedAlternateRoute && !mapping.isCalculating ? 'start' : null
}

/** Shows the buttons for the next step, or else the status of the trip or the navigation. */
function Steps({ inMotion, onDownload, onRoutingParams, onCancel }: TaskBarProps) {
  const dispatch = useAppDispatch()
  const isCalculating = useAppSelector(state => state.mapping.isCalculating)
  // The selector returns a plain string or null, so the many other changes to the mapping state
  // don't redraw the buttons.
  const nextStep = useAppSelector(getNextStep)
  const hasTrips = useAppSelector(state => state.carrier?.isTripWorkflowEnabled ?? false)
  switch (nextStep) {
    case 'download':
      return <Step text={'DOWNLOAD\nMAP DATA'} onPress={onDownload} />
    case 'resume':
      return <Step text={'RESUME MAP\nDOWNLOAD'} onPress={onDownload} />
    case 'calculate':
      // The first calculation leaves the step at 'calculate', because there are no routes yet. The
      // button therefore stays in place and is only disabled, which prevents a second request.
      return <Step text={'CALCULATE\nROUTE'} disabled={isCalculating} onPress={onRoutingParams} />
    case 'start':
      return (
        <>
          <Step
            text={'START\nNAVIGATION'}
            onPress={() => dispatch(startNavigationToSelectedRoute())}
          />
          <Step
            text="CANCEL"
            onPress={() => {
              // Clearing the search field is the parent's task, because the field isn't part of
              // this bar. The result of the dispatch is returned to the button's press handler.
              onCancel()
              return dispatch(cancelRouteSelection())
            }}
          />
        </>
      )
    default:
      // Reached when there is no next step. The trip status lets touches through to the touchable
      // behind it.
      return hasTrips ? <TripStatus /> : <NavigationStatus inMotion={inMotion} />
  }
}

function TripStatus() {
  // A title of up to 36 characters keeps the normal size. From 37 on it gets the smaller one, to
  // fit into three lines of the flat bar.
  const title = useAppSelector(getTripTitle)
  return (
    <View pointerEvents="none" style={styles.status}>
      <Text
        numberOfLines={3}
        maxFontSizeMultiplier={largestText}
        style={[styles.title, title.length > 36 && styles.longTitle]}
      >
        {title}
      </Text>
    </View>
  )
}

/**
 * Takes touches itself, unlike TripStatus. It is only shown without the trip workflow, when there
 * is no touchable behind it.
 */
function NavigationStatus({ inMotion }: { inMotion: boolean }) {
  // The selector returns an object, so shallowEqual compares the title and the text themselves. A
  // new object with the same texts doesn't cause a redraw.
  const { title, text } = useAppSelector(({ mapping }) => {
    const destination = mapping.selectedDestination
    return getNavigationStatusDescription(
      mapping,
      inMotion,
      destination && `${destination.city}, ${destination.state}`,
      destination?.streetAddress || null,
    )
  }, shallowEqual)
  return (
    <View style={styles.status}>
      <Text numberOfLines={2} maxFontSizeMultiplier={largestText} style={styles.title}>
        {title}
      </Text>
      {text ? (
        <Text maxFontSizeMultiplier={largestText} style={styles.text}>
          {text}
        </Text>
      ) : null}
    </View>
  )
}

interface StepProps {
  text: string
  disabled?: boolean
  onPress: PressAction
}

/**
 * The line break in a text only splits the label into two rows. Screen readers get a space
 * instead, so 'DOWNLOAD\nMAP DATA' is read as "DOWNLOAD MAP DATA". Only the first break is
 * replaced, so a text may have no more than one.
 */
const Step = ({ text, disabled, onPress }: StepProps) => (
  <View style={styles.step}>
    <Button
      text={text}
      aria-label={text.replace('\n', ' ')}
      width={0}
      height={44 * scaleFactor}
      borderRadius={8 * scaleFactor}
      fontSize={Scaling.fontSizes.smallText}
      maxFontSizeMultiplier={largestText}
      disabled={disabled}
      viewStyle={disabled && styles.disabled}
      onPress={onPress}
    />
  </View>
)

/** Returns the time zone of the stop that the truck is driving to, or else the carrier's. */
function getArrivalZone(state: State) {
  const carrierZone = getCarrierZone(state)
  const trip = getActiveTrip(state)
  const drive = findDriveUnderWay(trip)
  // The assertion relies on findDriveUnderWay finding no drive when there is no trip. If the
  // waypoint isn't found, the carrier's zone is used.
  const stop = drive && trip!.config.findWaypoint(drive.toWaypointId)
  return stop ? stop.getZone(carrierZone) : carrierZone
}

function Arrival() {
  // The time and the distance are each hidden while null, independently of each other. A value of
  // 0 is still shown. The arrival needs only the time.
  const timeToDest = useAppSelector(state => state.mapping.timeToDest)
  const distanceToDest = useAppSelector(state => state.mapping.distanceToDest)
  const timezone = useAppSelector(getArrivalZone)
  return (
    <View pointerEvents="none" style={styles.side}>
      {timeToDest !== null && (
        <Text maxFontSizeMultiplier={largestText} style={styles.time}>
          {formatTravelTime(timeToDest)}
        </Text>
      )}
      {distanceToDest !== null && (
        <Text maxFontSizeMultiplier={largestText} style={styles.text}>
          {formatDistance(distanceToDest)}
        </Text>
      )}
      {timeToDest !== null && (
        <Text maxFontSizeMultiplier={largestText} style={styles.text}>
          <Counter getText={() => formatArrival(Date.now(), timeToDest, timezone)} stepMs={5000} />
        </Text>
      )}
    </View>
  )
}

/** The largest text scale. The bar is flat, to leave room for the map. */
const largestText = 1.2

/**
 * The plain numbers are needed where a style sets its own font size or, like longTitle, derives
 * the line height from it.
 */
const { smallerText10, smallText } = Scaling.fontSizes

/**
 * The heights depend on each other. Of the bar's 76 units, the border takes 1, the handle with its
 * margin 9, and the footer with its margin 17. This leaves 49 for the centre, just enough for the
 * buttons of 44. The footer keeps its height when the hint is hidden, so the buttons don't jump
 * when the truck sets off.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    height: 76 * scaleFactor,
    backgroundColor: Colors.backgroundColor,
    borderTopWidth: scaleFactor,
    borderTopColor: Colors.dividerColor,
  },
  side: { width: 96 * scaleFactor, alignItems: 'center', gap: scaleFactor },
  motion: { ...CommonStyles.sansBold, textAlign: 'center', fontSize: smallerText10 },
  middle: { flex: 1, alignSelf: 'stretch', alignItems: 'center' },
  handle: {
    width: 40 * scaleFactor,
    height: 4 * scaleFactor,
    marginTop: 5 * scaleFactor,
    borderRadius: 2 * scaleFactor,
    backgroundColor: Colors.pureWhiteColor,
  },
  disabledHandle: { backgroundColor: Colors.offWhiteSemiTransColor },
  footer: { height: 12 * scaleFactor, marginBottom: 5 * scaleFactor },
  hint: { ...semibold('smallerText9', Colors.lightGrayTextColor), lineHeight: 12 * scaleFactor },
  centre: {
    flex: 1,
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-evenly',
    gap: 6 * scaleFactor,
    paddingRight: 6 * scaleFactor,
  },
  // Narrow phones have less room for two buttons.
  step: { flexShrink: 1, width: 112 * scaleFactor },
  disabled: { opacity: 0.5 },
  status: { flex: 1 },
  title: { ...bold('normalText'), textAlign: 'center' },
  longTitle: { fontSize: smallText, lineHeight: 1.2 * smallText },
  text: { ...plain('smallText'), textAlign: 'center' },
  time: bold('largeText', Colors.greenColor),
})
