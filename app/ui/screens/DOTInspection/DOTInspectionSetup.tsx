/*
 * Lets the driver pick between transferring the logs and viewing them on the phone, and reports
 * how the last transfer went. The choice is local state that CheckedChoice changes, and nothing
 * happens until CONFIRM calls the matching exit. The transfer's outcome comes from the store, so
 * it can appear or change while the screen is open.
 */
import type { FmcsaTransfer } from 'app/actions/dotInspection'
import { getLogger } from 'app/core/logging'
import { hasUnreadMessages } from 'app/reducers/messages'
import { doneButton, menuButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { useState } from 'react'
import { ScrollView, Text } from 'react-native'
import { CheckedChoice } from './CheckedChoice'

const logger = getLogger('app.ui.screens.DOTInspection.DOTInspectionSetup')

/**
 * Declared as const so that the values form a union of two literals, which types the state below.
 * A new choice also needs a branch in confirm, where anything but sendLogs opens the logs.
 */
const choices = [
  { value: 'sendLogs', text: 'TRANSFER TO FMCSA', icon: 'paper-plane' },
  { value: 'viewLogs', text: 'VIEW LOGS ON PHONE', icon: 'eye' },
] as const

interface DOTInspectionSetupProps {
  onShowMenu: () => unknown
  onSendLogs: () => unknown
  onViewLogs: () => unknown
}

/** Asks how the officer wants to see the logs. */
export function DOTInspectionSetup({
  onShowMenu,
  onSendLogs,
  onViewLogs,
}: DOTInspectionSetupProps) {
  const hasUnread = useAppSelector(hasUnreadMessages)
  // While this is empty, the live region below stays mounted without text, so a later result can
  // be announced as a change.
  const transfer = useAppSelector(state => state.fmcsaTransfer)
  const [inspectionType, setInspectionType] =
    useState<(typeof choices)[number]['value']>('sendLogs')

  const confirm = () => {
    logger.debug(`Confirming inspectionType: ${inspectionType}`)
    return inspectionType === 'sendLogs' ? onSendLogs() : onViewLogs()
  }

  return (
    <Screen
      header={{
        left: menuButton(onShowMenu, hasUnread),
        title: 'DOT INSPECTION\nSETUP',
        right: doneButton('CONFIRM', confirm),
      }}
    >
      <ScrollView contentContainerStyle={screenStyles.column}>
        <CheckedChoice
          question="How does the officer want to see your logs? (Select one)"
          choices={choices}
          chosen={inspectionType}
          onChange={setInspectionType}
        />
        <Text aria-live="polite" style={screenStyles.centeredText}>
          {transfer && describeTransfer(transfer)}
        </Text>
      </ScrollView>
    </Screen>
  )
}

/**
 * A transaction id wins over a failure. With neither, the transfer counts as still pending.
 */
function describeTransfer({ transactionId, failure }: FmcsaTransfer) {
  if (transactionId) return `Transferred to FMCSA, transaction id "${transactionId}"`
  return failure ? `Transfer to FMCSA failed: ${failure}` : 'Transfer to FMCSA: not received yet'
}
