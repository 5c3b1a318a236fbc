/*
 * Shows the carriers that have approved the driver's email and lets the driver accept one
 * invitation. The list and its loading state come from the store, while the selection is kept here
 * as an id. Both refreshing and confirming can find that things have changed in the meantime,
 * which `useJoinNotice` helps to explain in a prompt. Drivers who don't find their carrier can go
 * on to search for it.
 */
import { acceptCarrierInvitation, refreshApprovedCarriers } from 'app/actions/carrierSelection'
import type { Carrier } from 'app/models/ModelRegistry'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { CommonStyles } from 'app/ui/theme'
import { useState } from 'react'
import { Text } from 'react-native'
import { CarrierList } from './CarrierList'
import { useJoinNotice } from './useJoinNotice'
import { WelcomeAboard, WelcomeButton } from './WelcomeAboard'

interface AuthorizedEmailProps {
  onCancel: () => unknown
  onConfirm: () => unknown
  onSearchCarrier: () => unknown
  onAcceptedRequest: () => unknown
}

/**
 * One shared array, because a new `[]` from the selector would look like a change of state each
 * time.
 */
const none: readonly Carrier[] = []

/** Lets the driver select one of the carriers that have sent an invitation. */
export function AuthorizedEmail(props: AuthorizedEmailProps) {
  const { onCancel, onConfirm, onSearchCarrier, onAcceptedRequest } = props
  const dispatch = useAppDispatch()
  const carriers = useAppSelector(state => state.wizard.carrierSelection?.approvedCarriers ?? none)
  const isRefreshing = useAppSelector(
    state => state.wizard.carrierSelection?.isRefreshingApprovedCarriers ?? false,
  )
  const [selectedId, setSelectedId] = useState<string | null>(null)
  // Looked up in the current list, so a selected carrier that disappears from it also disables the
  // CONFIRM button.
  const selected = carriers.find(({ remoteId }) => remoteId === selectedId)
  const { prompt, attempt, refreshInvitations, explainFailure, hasCarrier, showAcceptedRequest } =
    useJoinNotice(onAcceptedRequest)

  const refresh = () =>
    attempt(async () => {
      // Cleared before loading, so the driver has to choose again from the new list.
      setSelectedId(null)
      await dispatch(refreshApprovedCarriers())
      // Checked after the refresh, which may reveal that the driver has a carrier by now.
      if (hasCarrier()) showAcceptedRequest()
    })

  const confirm = async () => {
    try {
      // `selected` is set here because the button is disabled without it.
      await dispatch(acceptCarrierInvitation(selected!))
    } catch (error) {
      // The list is brought up to date before the failure is explained, and `onConfirm` isn't
      // called.
      await refreshInvitations()
      return explainFailure(error)
    }
    return onConfirm()
  }

  return (
    <Screen
      header={{
        left: cancelButton(onCancel),
        right: doneButton('CONFIRM', confirm, { disabled: !selected }),
      }}
    >
      <CarrierList
        carriers={carriers}
        selectedId={selectedId}
        onSelect={setSelectedId}
        refreshing={isRefreshing}
        onRefresh={refresh}
        emptyText="No approved carrier"
        header={
          <WelcomeAboard>
            <Text style={screenStyles.centeredText}>
              Your email has been approved to use the following carriers - please{' '}
              <Text style={CommonStyles.sansBold}>select</Text> your carrier. You can only do this
              once!
            </Text>
          </WelcomeAboard>
        }
        ListFooterComponent={
          <WelcomeButton
            question="Don't see your carrier on this list?"
            text="FIND YOUR CARRIER"
            icon="search"
            onPress={onSearchCarrier}
          />
        }
      />
      {prompt}
    </Screen>
  )
}
