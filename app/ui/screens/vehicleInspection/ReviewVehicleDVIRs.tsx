/*
 * Shows the earlier reports of the inspected vehicle between the setup and the defect check. On
 * mount, and again when the vehicle in the store changes, it activates the by-vehicle list and
 * requests the reports. The rows are read from the wizard state, so loaded reports reach the
 * screen through the store and not as a return value. Both ways out first select the new report as
 * the working one, because a report opened from this list may have taken its place.
 */
import {
  initializeWorkingDVIRWithUnresolvedDefects,
  loadVehicleDVIRs,
  setActiveDVIRListType,
  setWorkingDVIRType,
} from 'app/actions/vehicleInspection'
import { BackendError } from 'app/models/BackendError'
import type { DVIR } from 'app/models/ModelRegistry'
import {
  DVIREmptyListReasons,
  DVIRListType,
  MaxVehicleDVIRs,
} from 'app/models/vehicleInspection/dvirConstants'
import { limitSelectedDVIRs } from 'app/models/vehicleInspection/dvirLists'
import { describeFailure } from 'app/ui/components/describeFailure'
import { backButton, continueButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { ConnectionWarning } from 'app/ui/screens/shared/ConnectionWarning'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { scaleFactor } from 'app/ui/theme'
import { useCallback, useEffect, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { DVIRList } from './DVIRList'
import { InspectionProgress } from './InspectionProgress'

/**
 * One shared array keeps the selector's fallback identical between runs. A fresh `[]` inside the
 * selector would look like a changed value and cause needless renders.
 */
const none: readonly DVIR[] = []

interface ReviewVehicleDVIRsProps {
  onBack: () => unknown
  onContinue: () => unknown
  onReview: (DVIRRemoteId: string | null, DVIRId: number | null) => unknown
}

/** Shows the truck's previous reports. A new inspection starts with their unresolved defects. */
export function ReviewVehicleDVIRs({ onBack, onContinue, onReview }: ReviewVehicleDVIRsProps) {
  const dispatch = useAppDispatch()
  const dvirs = useAppSelector(state => state.wizard.vehicleInspection?.vehicleDVIRs ?? none)
  // Only new inspections lead here, but the driver may also be editing a report opened from here.
  const vehicle = useAppSelector(
    state => state.wizard.vehicleInspection?.workingDVIRs.new.vehicle ?? null,
  )
  const [isRefreshing, setRefreshing] = useState(false)
  const [isOffline, setOffline] = useState(false)
  const { prompt, showNotice, attempt } = useNotice()

  // Handles a failed request itself, so `refresh` still gets to hide its indicator afterwards. A
  // lost connection opens the warning, other errors become a notice. The function changes with the
  // vehicle, which makes the effect below load again.
  const load = useCallback(
    async (showBusy: boolean) => {
      try {
        await dispatch(loadVehicleDVIRs(vehicle, { refresh: true, showBusy }))
      } catch (error) {
        if (BackendError.matchesCode(error, BackendError.ConnectionFailed)) setOffline(true)
        else showNotice({ text: describeFailure(error) })
      }
    },
    [dispatch, showNotice, vehicle],
  )
  // Depends on `load`, so `showNotice` has to keep its identity between renders. Otherwise each
  // render would start another request.
  useEffect(() => {
    dispatch(setActiveDVIRListType(DVIRListType.ByVehicle))
    void load(true)
  }, [dispatch, load])

  // The list shows its own indicator during a pull, so the loader is told not to show a busy
  // state.
  const refresh = async () => {
    setRefreshing(true)
    await load(false)
    setRefreshing(false)
  }
  const goBack = () => {
    dispatch(setWorkingDVIRType(true))
    return onBack()
  }
  // The order matters: the new report must be selected before the unresolved defects are put into
  // the working report, and the next screen opens after that. If the initialization rejects,
  // `onContinue` is not reached and the error goes to `attempt`.
  const goOn = async () => {
    dispatch(setWorkingDVIRType(true))
    await dispatch(initializeWorkingDVIRWithUnresolvedDefects())
    return onContinue()
  }

  return (
    <Screen
      header={{
        left: backButton(goBack),
        title: 'REVIEW\nPREVIOUS DVIRs',
        right: continueButton(() => attempt(goOn)),
      }}
    >
      <DVIRList
        DVIRs={limitSelectedDVIRs(dvirs, MaxVehicleDVIRs)}
        emptyListReason={DVIREmptyListReasons.NoDVIRForVehicleInReview}
        refreshing={isRefreshing}
        onRefresh={refresh}
        onReview={onReview}
        header={
          <View style={styles.header}>
            <InspectionProgress step={2} />
            <Text style={screenStyles.text}>
              These are the last 5 Driver Vehicle Inspection Reports (DVIRs) for this vehicle. This
              can include DVIRs by you or other drivers.{'\n'}Pull down the list to refresh.
            </Text>
          </View>
        }
      />
      <ConnectionWarning
        visible={isOffline}
        onClose={() => setOffline(false)}
        text="The list of DVIRs for the vehicle contains locally stored reports only. Make sure you are connected to the Internet or have a strong cellular signal to be able to retrieve DVIRs stored on the server."
      />
      {prompt}
    </Screen>
  )
}

const styles = StyleSheet.create({ header: { gap: 12 * scaleFactor } })
