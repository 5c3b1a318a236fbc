/*
 * Puts the whole trip screen together: a choice between the active trip and the planned ones, the
 * chosen list, the button for issue forms, and the prompts. Trips come from the store, while the
 * chosen list, the switch and the refresh state live here. The controls from useTripControls go to
 * the rows through context, so a press deep in a card can ask a question or open a task, and the
 * prompts are rendered once at the end of the screen.
 */
import { forceSync } from 'app/actions/sync'
import { getLogger } from 'app/core/logging'
import type { TripWorkflow as Trip } from 'app/models/ModelRegistry'
import { SyncResources } from 'app/models/syncResources'
import { listSteps } from 'app/models/tripWorkflow/tripTimeline'
import { getActiveTrip } from 'app/reducers/tripWorkflow'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { backButton } from 'app/ui/components/headerButtons'
import { RefreshableList } from 'app/ui/components/RefreshableList'
import { Screen } from 'app/ui/components/Screen'
import { SegmentedChoice } from 'app/ui/components/SegmentedChoice'
import { useMainViewDimensions } from 'app/ui/hooks/dimensions'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { columnPadding, screenStyles } from 'app/ui/screens/shared/styles'
import { SwitchRow } from 'app/ui/screens/shared/tripInformation'
import type { TaskExits } from 'app/ui/screens/shared/tripStep/useOpenTask'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { IssueForms, issueButtonHeight, issueButtonWidth } from './IssueForms'
import { PlannedTrip } from './PlannedTrip'
import { StepRow } from './StepRow'
import { type TripControls, TripControlsContext } from './TripControls'
import { useTripControls } from './useTripControls'

const logger = getLogger('app.ui.screens.dashboard.TripWorkflow')

interface TripWorkflowProps extends TaskExits, Pick<TripControls, 'onGoToDashboard' | 'onDetails'> {
  onBack: () => unknown
}

/** Guides the driver through the trip, and shows later trips. */
export function TripWorkflow({ onBack, ...exits }: TripWorkflowProps) {
  const dispatch = useAppDispatch()
  const active = useAppSelector(getActiveTrip)
  const queue = useAppSelector(state => state.tripWorkflow.tripQueue)
  // Serves as the key of IssueForms. A new id mounts it again with its list closed.
  const workflowId = useAppSelector(state => state.tripWorkflow.activeWorkflow?.id)
  const [shownList, setShownList] = useState<'activeTrip' | 'plannedTrips'>('activeTrip')
  // Used twice: it decides whether past steps are listed at all, and each row also gets it to
  // choose which tasks to list.
  const [showsCompleted, setShowsCompleted] = useState(false)
  const [isRefreshing, setRefreshing] = useState(false)
  const { controls, prompts } = useTripControls(exits)
  // Without an active trip, the first one in the queue is shown as pending. With A, B and C in the
  // queue, A is shown here and the planned list has only B and C. Once another trip is active, all
  // three are planned. Both places have to follow the same rule, or a trip would appear twice or
  // not at all.
  const trip: Trip | null = active ?? queue[0] ?? null
  // A phone in landscape has no height to spare, so nothing is above the lists or covers them.
  const { isLandscape } = useMainViewDimensions()

  // An effect event reads the latest trip without being a dependency, so the effect below can run
  // once when the screen opens.
  const logTrip = useEffectEvent(() =>
    logger.debug(
      active
        ? `active trip=${active.id}, step=${active.progress?.activeStepIndex}`
        : 'No active trip.',
    ),
  )
  useEffect(() => logTrip(), [])

  // Rendered in one of two places: above the list in portrait, where it stays put, or as the
  // list's header in landscape, where it scrolls away with the rows.
  const choices = (
    <>
      <SegmentedChoice
        title="Trips"
        isTitleHidden
        choices={[
          { value: 'activeTrip', text: active ? 'ACTIVE TRIP' : 'PENDING TRIP' },
          { value: 'plannedTrips', text: 'PLANNED TRIPS' },
        ]}
        chosen={shownList}
        onChange={setShownList}
      />
      {shownList === 'activeTrip' && (
        <SwitchRow
          title="Show completed tasks?"
          value={showsCompleted}
          onValueChange={setShowsCompleted}
        />
      )}
    </>
  )
  // Shared by both lists, so they refresh and are padded alike. Their different keys make React
  // mount a new list when the driver switches, and the scroll position of one doesn't carry over
  // to the other.
  const list = {
    header: isLandscape ? <View style={styles.choices}>{choices}</View> : undefined,
    refreshing: isRefreshing,
    refreshingText: 'Refreshing...',
    contentContainerStyle: styles.list,
    // Downloads the trip workflows again, whichever list was pulled down.
    async onRefresh() {
      setRefreshing(true)
      // The finally block has to be inside attempt. It stops the spinner on success and on
      // failure, and the error still goes on to attempt, which shows it to the driver.
      await controls.attempt(async () => {
        try {
          await dispatch(forceSync([SyncResources.DOWNLOAD_TRIP_WORKFLOWS]))
        } finally {
          setRefreshing(false)
        }
      })
    },
  }
  // Row keys contain the trip's id as well as the index, so the next trip gets new rows and
  // doesn't take over those of the last one. Without a trip, data is null and there are no rows,
  // which is what the assertions on trip rely on.
  return (
    <TripControlsContext value={controls}>
      <Screen header={{ left: backButton(onBack), title: 'TRIP WORKFLOW' }}>
        {!isLandscape && <View style={styles.above}>{choices}</View>}
        <View style={[styles.lists, isLandscape && styles.beside]}>
          {shownList === 'activeTrip' ? (
            <RefreshableList
              key="activeTrip"
              {...list}
              // The cards are large. Rendering more of them at once would keep the driver waiting.
              initialNumToRender={2}
              maxToRenderPerBatch={2}
              windowSize={5}
              data={trip && listSteps(trip, { isPending: !active, showsPast: showsCompleted })}
              keyExtractor={({ index }) => `${trip!.id} ${index}`}
              renderItem={({ item }) => (
                <StepRow trip={trip!} {...item} showsCompleted={showsCompleted} />
              )}
              emptyText={
                trip
                  ? 'The active trip is empty.'
                  : "You don't currently have any trips.\nPull down to refresh."
              }
            />
          ) : (
            <RefreshableList
              key="plannedTrips"
              {...list}
              initialNumToRender={1}
              data={active ? queue : queue.slice(1)}
              keyExtractor={({ id }) => `${id}`}
              renderItem={({ item }) => <PlannedTrip trip={item} />}
              ItemSeparatorComponent={Separator}
              emptyIcon={
                <FontAwesomeIcon name="check" size={32 * scaleFactor} color={Colors.greenColor} />
              }
              emptyText="You don't have any planned trips."
            />
          )}
        </View>
        {/* The key closes an open list when its trip ends. */}
        <IssueForms key={workflowId} onChoose={controls.openTask} />
        {prompts}
      </Screen>
    </TripControlsContext>
  )
}

/**
 * Defined outside the component, so its type stays the same and React doesn't mount the separators
 * again on each render.
 */
const Separator = () => <View style={styles.separator} />

/**
 * The button floats one columnPadding from the right and bottom edges. In landscape, the lists end
 * where the button begins: its width plus that padding. The bottom padding is the button's height
 * plus two paddings, which leaves one padding of space between the last row and the button.
 */
const styles = StyleSheet.create({
  above: { ...screenStyles.column, paddingBottom: 0, gap: 4 * scaleFactor },
  choices: { paddingTop: columnPadding, gap: 4 * scaleFactor },
  lists: { flex: 1 },
  beside: { paddingRight: issueButtonWidth + columnPadding },
  // Lets the driver scroll the last row out from under the button.
  list: {
    ...screenStyles.column,
    gap: 0,
    paddingTop: 0,
    paddingBottom: issueButtonHeight + 2 * columnPadding,
  },
  separator: {
    height: 4 * scaleFactor,
    marginVertical: 18 * scaleFactor,
    borderRadius: 2 * scaleFactor,
    backgroundColor: Colors.goldColor,
  },
})
