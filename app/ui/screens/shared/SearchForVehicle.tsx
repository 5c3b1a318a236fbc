/*
 * Lists vehicles, lets the driver narrow them down with a search, and hands the confirmed one to
 * one of two places in the store. The list is loaded once without a pattern when the screen opens;
 * later searches go through the form to `search`. Both put their results into the wizard's state,
 * from which the rows are drawn. `forDVIR` decides where the choice goes, and also whether going
 * back clears an earlier one.
 */
import type { SharedRoutes } from 'app/actions/ui/routes'
import { updateWorkingDVIR } from 'app/actions/vehicleInspection'
import { searchForVehicles, setSelectedVehicle } from 'app/actions/vehicleSearch'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import { maxLength, optional } from 'app/models/forms/validators'
import type { Vehicle } from 'app/models/ModelRegistry'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { RefreshableList } from 'app/ui/components/RefreshableList'
import { Screen } from 'app/ui/components/Screen'
import { SelectableRow } from 'app/ui/components/SelectableRow'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { usePick } from 'app/ui/hooks/usePick'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { CommonStyles, Scaling } from 'app/ui/theme'
import { useEffect, useState } from 'react'
import { StyleSheet, Text } from 'react-native'
import { ConnectionWarning } from './ConnectionWarning'
import { SearchForm } from './SearchForm'
import { screenStyles } from './styles'

/**
 * The form in `SearchForm` and `useSubmit` find each other by this name.
 */
const FORM = 'vehicleSearchForm'

const logger = getLogger('app.ui.screens.shared.SearchForVehicle')

/**
 * Keeps the selector's result identical between renders while there is no vehicle search in the
 * store.
 */
const none: readonly Vehicle[] = []

/**
 * An empty pattern is valid here, unlike in the search for co-drivers. 60 characters still pass,
 * 61 don't.
 */
const validatePattern = [
  optional(
    maxLength(
      60,
      'The search pattern must be no more than 60 characters. Use empty string to retrieve locally stored vehicles only.',
    ),
  ),
]

interface SearchForVehicleProps extends RouteParams<SharedRoutes, 'SearchForVehicle'> {
  onBack: () => unknown
  onConfirm: () => unknown
}

/** Lets the driver pick one of the carrier's vehicles. */
export function SearchForVehicle({ forDVIR = false, onBack, onConfirm }: SearchForVehicleProps) {
  const dispatch = useAppDispatch()
  const vehicles = useAppSelector(state => state.wizard.vehicleSearch?.foundVehicles ?? none)
  const isSearching = useAppSelector(
    state => state.wizard.vehicleSearch?.isRequestingVehicleSearch ?? false,
  )
  // Rows are matched by `getKey`, so the key must stay the same for a vehicle when a new search
  // delivers it again.
  const { picked, toggle, clear } = usePick(vehicles, getKey)
  // Set by a search from the form, not by the first load. If that load finds nothing, the list
  // still shows the hint instead of "No search results found."
  const [hasSearched, setHasSearched] = useState(false)
  const [isOffline, setOffline] = useState(false)

  // Fills the list before the driver types anything. A failure is only logged, even a lost
  // connection, so no warning appears for a search that the driver didn't start.
  useEffect(() => {
    dispatch(searchForVehicles()).catch(error =>
      logger.warn(`cannot list the vehicles, error=${describeError(error)}`),
    )
  }, [dispatch])

  // Shared by the search icon, the keyboard and the list's pull-down, so each of them validates
  // the pattern first.
  const submit = useSubmit(FORM)

  const search = async (searchPattern: string) => {
    // Otherwise a vehicle picked from the old results could be confirmed while the new search is
    // running.
    clear()
    try {
      await dispatch(searchForVehicles(searchPattern))
    } catch (error) {
      // Errors other than a lost connection go back to the form through the rejected promise. In
      // that case neither the warning nor `hasSearched` is set.
      if (!BackendError.matchesCode(error, BackendError.ConnectionFailed)) throw error
      // The list stays usable behind the warning, because it can still contain vehicles stored on
      // the phone.
      setOffline(true)
    }
    setHasSearched(true)
  }

  const confirm = () => {
    // For an inspection, the vehicle becomes part of the working DVIR and the selected vehicle in
    // the search state isn't touched. Otherwise it is the other way round. Either dispatch comes
    // before `onConfirm`, so that the next screen finds the choice in the store.
    if (forDVIR) dispatch(updateWorkingDVIR({ vehicle: picked }))
    else dispatch(setSelectedVehicle(picked))
    return onConfirm()
  }

  const goBack = () => {
    // Leaving without confirming also discards a vehicle selected on an earlier visit. The working
    // DVIR is left as it is, since nothing is written to it before CONFIRM.
    if (!forDVIR) dispatch(setSelectedVehicle(null))
    return onBack()
  }

  return (
    <Screen
      header={{
        left: backButton(goBack),
        title: 'SEARCH FOR\nVEHICLE',
        right: doneButton('CONFIRM', confirm, { disabled: !picked }),
      }}
    >
      <RefreshableList
        data={vehicles}
        keyExtractor={getKey}
        extraData={picked}
        renderItem={({ item }) => (
          <VehicleRow vehicle={item} isSelected={item === picked} onPress={() => toggle(item)} />
        )}
        refreshing={isSearching}
        onRefresh={submit}
        emptyText={hasSearched ? 'No search results found.' : 'Search results will show up here.'}
        contentContainerStyle={screenStyles.list}
        header={
          <SearchForm
            name={FORM}
            title="SEARCH VEHICLES"
            placeholder="Enter power unit number or vin"
            validate={validatePattern}
            submit={submit}
            onSearch={search}
          >
            <Text style={screenStyles.text}>
              Search for a vehicle from your carrier by power unit number or vin. Type a partial
              number and click the search icon.
            </Text>
          </SearchForm>
        }
      />
      <ConnectionWarning
        visible={isOffline}
        onClose={() => setOffline(false)}
        text="The search result contains locally stored vehicle information only and no data from the server. Make sure you are connected to the Internet or have a strong cellular signal to be able to search for vehicles stored on the server."
      />
    </Screen>
  )
}

interface VehicleRowProps {
  vehicle: Vehicle
  isSelected: boolean
  onPress: () => void
}

/**
 * `row` carries `isSelected` and `onPress` on to `SelectableRow`, which in turn supplies the text
 * color. Both numbers fall back to 'none' when they are missing or empty.
 */
function VehicleRow({ vehicle, ...row }: VehicleRowProps) {
  return (
    <SelectableRow {...row}>
      {color => (
        <>
          <Text style={[styles.number, { color }]}>
            Power Unit Number: {vehicle.cmvPowerUnitNumber || 'none'}
          </Text>
          <Text style={[screenStyles.text, { color }]}>VIN: {vehicle.vin || 'none'}</Text>
        </>
      )}
    </SelectableRow>
  )
}

/** Returns a unique key. Vehicles that the backend doesn't know yet are identified by their VIN. */
const getKey = ({ remoteId, vin }: Vehicle) => remoteId ?? `${vin}`

const styles = StyleSheet.create({
  number: { ...CommonStyles.sansSemibold, fontSize: Scaling.fontSizes.largeText },
})
