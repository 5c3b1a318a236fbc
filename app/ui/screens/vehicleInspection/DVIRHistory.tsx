/*
 * Shows one of two report lists, the driver's or the vehicle's, and lets the driver switch between
 * them, refresh, open a report or begin a new one. Effects ask the store to load each list, and
 * selectors bring the results back for DVIRList. The chosen list type is held twice, in local
 * state for rendering and in the store, so both have to be set together. Loading goes through one
 * helper that logs failures instead of passing them on.
 */
import {
  type ActiveListType,
  beginNewDVIR,
  loadUserDVIRs,
  loadVehicleDVIRs,
  setActiveDVIRListType,
} from 'app/actions/vehicleInspection'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { DVIR } from 'app/models/ModelRegistry'
import {
  DVIREmptyListReasons,
  DVIRListType,
  DVIRStatus,
  MaxUserDVIRs,
} from 'app/models/vehicleInspection/dvirConstants'
import { limitSelectedDVIRs } from 'app/models/vehicleInspection/dvirLists'
import { hasUnreadMessages } from 'app/reducers/messages'
import type { AsyncAction, State } from 'app/types'
import { menuButton } from 'app/ui/components/headerButtons'
import { NavBarAddIcon } from 'app/ui/components/Icons'
import { Screen } from 'app/ui/components/Screen'
import { SegmentedChoice } from 'app/ui/components/SegmentedChoice'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Colors } from 'app/ui/theme'
import { useCallback, useEffect, useState } from 'react'
import { useStore } from 'react-redux'
import { DVIRList } from './DVIRList'

const logger = getLogger('app.ui.screens.vehicleInspection.DVIRHistory')

/**
 * One shared array, so that the selectors return the same reference while there is no data. A new
 * [] from each call would look like a change and render the screen again.
 */
const none: readonly DVIR[] = []

interface DVIRHistoryProps {
  onShowMenu: () => unknown
  onAdd: () => unknown
  onReview: (DVIRRemoteId: string | null, DVIRId: number | null) => unknown
}

/** Lists the latest inspection reports of the driver, and those of the truck. */
export function DVIRHistory({ onShowMenu, onAdd, onReview }: DVIRHistoryProps) {
  const store = useStore<State>()
  const dispatch = useAppDispatch()
  const hasUnread = useAppSelector(hasUnreadMessages)
  const userDVIRs = useAppSelector(state => state.wizard.vehicleInspection?.userDVIRs ?? none)
  // Without a vehicle the && yields null, which becomes the empty list, so reports that are still
  // in the store are not shown once the vehicle is gone.
  const vehicleDVIRs = useAppSelector(
    state => (state.vehicle && state.wizard.vehicleInspection?.vehicleDVIRs) ?? none,
  )
  const userId = useAppSelector(state => state.user?.remoteId)
  const hasVehicle = useAppSelector(state => state.vehicle !== null)
  // The VIN stands in for a missing remote id. The value is the trigger for loading the vehicle's
  // list again.
  const vehicleId = useAppSelector(state => state.vehicle?.remoteId ?? state.vehicle?.vin)
  const [listType, setListType] = useState<ActiveListType>(DVIRListType.ByDriver)
  const [isRefreshing, setRefreshing] = useState(false)

  // Runs the actions one after another. The first failure is logged and skips the actions after
  // it, but does not reach the caller, so the effects can ignore the promise.
  const load = useCallback(
    async (...actions: AsyncAction[]) => {
      try {
        for (const action of actions) await dispatch(action)
      } catch (error) {
        logger.warn(`cannot list reports, error=${describeError(error)}`)
      }
    },
    [dispatch],
  )
  useEffect(() => {
    dispatch(setActiveDVIRListType(DVIRListType.ByDriver))
  }, [dispatch])
  useEffect(() => {
    if (userId !== undefined) void load(loadUserDVIRs())
  }, [load, userId])
  // Reads user and vehicle from the store instead of depending on them, so a new vehicle id causes
  // another load, but other changes to the vehicle object do not.
  useEffect(() => {
    const { user, vehicle } = store.getState()
    logger.debug(
      `Will load DVIRs for user with remote id ${user?.remoteId} and vehicle with remote id ${vehicleId ?? '---'}`,
    )
    if (user) void load(loadVehicleDVIRs(vehicle))
  }, [load, store, vehicleId])

  const refresh = async () => {
    const quietly = { refresh: true, showBusy: false }
    setRefreshing(true)
    await load(loadUserDVIRs(quietly), loadVehicleDVIRs(store.getState().vehicle, quietly))
    // Reached even when loading fails, because load catches the error. Otherwise the list would go
    // on showing that it refreshes.
    setRefreshing(false)
  }

  const { ByDriver, ByVehicle } = DVIRListType
  // Both lists are cut to the same limit here, so the badges count open reports only among those
  // that can be shown.
  const lists = {
    [ByDriver]: limitSelectedDVIRs(userDVIRs, MaxUserDVIRs),
    [ByVehicle]: limitSelectedDVIRs(vehicleDVIRs, MaxUserDVIRs),
  }
  const { NoDVIRByDriver, NoDVIRForVehicle, NoVehicle } = DVIREmptyListReasons
  const vehicleReason = hasVehicle ? NoDVIRForVehicle : NoVehicle

  return (
    <Screen
      header={{
        left: menuButton(onShowMenu, hasUnread),
        title: 'DVIRs',
        right: {
          text: 'NEW',
          icon: <NavBarAddIcon />,
          color: Colors.goldColor,
          onPress: () => {
            dispatch(beginNewDVIR())
            return onAdd()
          },
        },
      }}
    >
      <DVIRList
        DVIRs={lists[listType]}
        emptyListReason={listType === ByDriver ? NoDVIRByDriver : vehicleReason}
        refreshing={isRefreshing}
        onRefresh={refresh}
        onReview={onReview}
        header={
          <SegmentedChoice
            title="Reports"
            isTitleHidden
            choices={[
              { value: ByDriver, text: 'MY DVIRs', badge: countOpen(lists[ByDriver]) },
              { value: ByVehicle, text: "VEHICLE'S DVIRs", badge: countOpen(lists[ByVehicle]) },
            ]}
            chosen={listType}
            onChange={chosen => {
              logger.trace(`Set DVIR list type to ${chosen}`)
              dispatch(setActiveDVIRListType(chosen))
              setListType(chosen)
            }}
          />
        }
      />
    </Screen>
  )
}

/** Returns undefined instead of 0, so that there is no badge. */
const countOpen = (dvirs: readonly DVIR[]) =>
  dvirs.filter(({ status }) => status !== DVIRStatus.RESOLVED).length || undefined
