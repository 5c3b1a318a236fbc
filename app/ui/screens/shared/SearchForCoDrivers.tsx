/*
 * Searches the backend for co-drivers and stores the one that the driver confirms. The search
 * icon, the keyboard and pulling down the list all submit the same form, which validates the
 * pattern and then calls `find`. The results don't come back as a return value: the action puts
 * them into the wizard's state, from which the list is drawn. The `coDriverInformation` wizard
 * should therefore exist before this screen is used.
 */
import { searchForCoDrivers, setCoDriver } from 'app/actions/coDriverInformation'
import { BackendError } from 'app/models/BackendError'
import { search } from 'app/models/forms/validators'
import type { CoDriver } from 'app/models/log/DailyLogParts'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { RefreshableList } from 'app/ui/components/RefreshableList'
import { Screen } from 'app/ui/components/Screen'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { usePick } from 'app/ui/hooks/usePick'
import { useState } from 'react'
import { Text } from 'react-native'
import { CoDriverRow, getCoDriverKey } from './CoDriverRow'
import { ConnectionWarning } from './ConnectionWarning'
import { SearchForm } from './SearchForm'
import { screenStyles } from './styles'

/**
 * Links `useSubmit` to the form that `SearchForm` renders, so both must get the same name.
 */
const FORM = 'coDriverSearchForm'

/**
 * A shared constant, because a new `[]` in the selector would look like a changed value each time
 * and cause needless renders.
 */
const none: readonly CoDriver[] = []
const validatePattern = [search()]

interface SearchForCoDriversProps {
  onBack: () => unknown
  onConfirm: () => unknown
}

/** Lets the driver pick a co-driver from the carrier's drivers. */
export function SearchForCoDrivers({ onBack, onConfirm }: SearchForCoDriversProps) {
  const dispatch = useAppDispatch()
  const drivers = useAppSelector(state => state.wizard.coDriverInformation?.foundDrivers ?? none)
  const isSearching = useAppSelector(
    state => state.wizard.coDriverInformation?.isRequestingDriverSearch ?? false,
  )
  const { picked, toggle, clear } = usePick(drivers, getCoDriverKey)
  // Only changes the text of an empty list, from the hint to "No search results found...".
  const [hasSearched, setHasSearched] = useState(false)
  const [isOffline, setOffline] = useState(false)

  const submit = useSubmit(FORM)

  const find = async (searchPattern: string) => {
    // Drops the selection before the request starts, so CONFIRM is disabled until the driver picks
    // from the list again.
    clear()
    try {
      await dispatch(searchForCoDrivers(searchPattern))
    } catch (error) {
      // Only a failed connection gets the warning. Other errors are passed on to the form that
      // started the search, and `hasSearched` then keeps its value.
      if (!BackendError.matchesCode(error, BackendError.ConnectionFailed)) throw error
      setOffline(true)
    }
    setHasSearched(true)
  }

  // Stores the choice before calling `onConfirm`, so whatever comes next can already read it. The
  // button is disabled while nothing is picked.
  const confirm = () => {
    dispatch(setCoDriver(picked))
    return onConfirm()
  }

  return (
    <Screen
      header={{
        left: backButton(onBack),
        title: 'SELECT CO-DRIVER',
        right: doneButton('CONFIRM', confirm, { disabled: !picked }),
      }}
    >
      <RefreshableList
        data={drivers}
        keyExtractor={getCoDriverKey}
        extraData={picked}
        renderItem={({ item }) => (
          <CoDriverRow coDriver={item} isSelected={item === picked} onPress={() => toggle(item)} />
        )}
        refreshing={isSearching}
        onRefresh={submit}
        emptyText={hasSearched ? 'No search results found...' : 'Search results will show up here.'}
        contentContainerStyle={screenStyles.list}
        header={
          <SearchForm
            name={FORM}
            title="SEARCH CO-DRIVERS"
            placeholder="Enter co-driver name"
            validate={validatePattern}
            submit={submit}
            onSearch={find}
          >
            <Text style={screenStyles.text}>
              Search for a co-driver from your carrier by first and/or last name. Type a partial
              name and click the search icon.
            </Text>
          </SearchForm>
        }
      />
      <ConnectionWarning
        visible={isOffline}
        onClose={() => setOffline(false)}
        text="Make sure you are connected to the Internet or have a strong cellular signal to be able to search for co-drivers stored on the server."
      />
    </Screen>
  )
}
