/*
 * Searches for carriers, lets the driver select one and sends it a join request. Results and the
 * searching flag live in the store, while the selection is local and kept as an ID. Pulling the
 * list to refresh submits the search form again. When a request fails, the current state is
 * fetched before deciding whether it really failed.
 */
import { searchForCarriers, sendCarrierRequest } from 'app/actions/carrierSelection'
import { search } from 'app/models/forms/validators'
import type { Carrier } from 'app/models/ModelRegistry'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { SearchForm } from 'app/ui/screens/shared/SearchForm'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { useState } from 'react'
import { Text } from 'react-native'
import { CarrierList } from './CarrierList'
import { useJoinNotice } from './useJoinNotice'

const FORM = 'carrierSearchForm'

/**
 * One shared array, because a new one from the selector would count as a change on each store
 * update and render the screen again.
 */
const none: readonly Carrier[] = []
const validatePattern = [search()]

interface SearchForCarrierProps {
  onBack: () => unknown
  onRequest: (carrier: Carrier) => unknown
  onAcceptedRequest: () => unknown
  /** Called if the driver is still waiting for another carrier. */
  onPendingRequest: () => unknown
}

/** Lets the driver find a carrier by name or DOT number, and ask to join it. */
export function SearchForCarrier(props: SearchForCarrierProps) {
  const { onBack, onRequest, onAcceptedRequest, onPendingRequest } = props
  const dispatch = useAppDispatch()
  const carriers = useAppSelector(state => state.wizard.carrierSelection?.foundCarriers ?? none)
  const isSearching = useAppSelector(
    state => state.wizard.carrierSelection?.isRequestingCarrierSearch ?? false,
  )
  // Distinguishes an empty result from a search that hasn't run, as the list is empty in both
  // cases.
  const [hasSearched, setHasSearched] = useState(false)
  const [selectedId, setSelectedId] = useState<string | null>(null)
  // Looked up on each render, so an ID that is no longer in the list selects nothing and disables
  // REQUEST.
  const selected = carriers.find(({ remoteId }) => remoteId === selectedId)
  // The callback refers to `attempt` from the very statement that defines it. This works only
  // because it is called later, not while the hook runs.
  const { prompt, attempt, refreshInvitations, getRequest, explainFailure } = useJoinNotice(
    onAcceptedRequest,
    () => attempt(onPendingRequest),
  )

  const submit = useSubmit(FORM)

  const searchCarriers = async (searchPattern: string) => {
    // Drops the old selection before searching, so a carrier from the previous results can't be
    // requested while new ones load.
    setSelectedId(null)
    await dispatch(searchForCarriers(searchPattern))
    // Not reached if the search throws, so a first search that fails doesn't claim that nothing
    // was found.
    setHasSearched(true)
  }

  const request = async () => {
    try {
      // `selected` can't be undefined here because REQUEST is disabled without it. The closure
      // keeps the same carrier throughout, even if the list changes while waiting.
      await dispatch(sendCarrierRequest(selected!))
    } catch (error) {
      // Must finish before getRequest is consulted. If carrier A was selected and the request is
      // now for A, the error is ignored and the driver moves on; for another carrier or none, the
      // failure is explained.
      await refreshInvitations()
      // The request may have arrived, and only its response got lost.
      if (getRequest().carrierId !== selectedId) return explainFailure(error)
    }
    return onRequest(selected!)
  }

  return (
    <Screen
      header={{
        left: backButton(onBack),
        title: 'SEARCH FOR\nYOUR CARRIER',
        right: doneButton('REQUEST', request, { disabled: !selected }),
      }}
    >
      <CarrierList
        carriers={carriers}
        selectedId={selectedId}
        onSelect={setSelectedId}
        refreshing={isSearching}
        onRefresh={submit}
        emptyText={hasSearched ? 'No search results found...' : 'Search results will show up here.'}
        header={
          <SearchForm
            name={FORM}
            title="SEARCH CARRIERS"
            placeholder="Enter carrier's name or DOT #"
            validate={validatePattern}
            submit={submit}
            onSearch={searchCarriers}
          >
            <Text style={screenStyles.text}>
              Search for and select your carrier, and we will send a message to the fleet manager to
              add you to their list of authorized drivers.
            </Text>
            <Text style={screenStyles.text}>
              If you can't find your carrier, contact them directly and ask them to add you to their
              fleet.
            </Text>
          </SearchForm>
        }
      />
      {prompt}
    </Screen>
  )
}
