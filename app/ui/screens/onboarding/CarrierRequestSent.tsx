/*
 * Lets a driver follow one join request: the status in the store picks the message, the header
 * buttons and whether REFRESH is offered. Refreshing and canceling both dispatch an action for the
 * carrier from the route params, then ask useJoinNotice what holds afterwards. Canceling has to be
 * confirmed in a full-screen modal first, and a completed cancelation leaves through the same
 * callback as the back button.
 */
import { cancelCarrierRequest, refreshCarrierRequestStatus } from 'app/actions/carrierSelection'
import type { OnboardingRoutes } from 'app/actions/ui/routes'
import { RequestStatus } from 'app/models/profile/RequestStatus'
import { Button } from 'app/ui/components/Button'
import { describeFailure } from 'app/ui/components/describeFailure'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { backButton, cancelButton, doneButton } from 'app/ui/components/headerButtons'
import { IconButton } from 'app/ui/components/IconButton'
import { ModalProxy } from 'app/ui/components/Modal'
import { Screen } from 'app/ui/components/Screen'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { CarrierRow } from './CarrierRow'
import { useJoinNotice } from './useJoinNotice'

const { Pending, Accepted, Rejected } = RequestStatus

interface CarrierRequestSentProps extends RouteParams<OnboardingRoutes, 'CarrierRequestSent'> {
  /** Called when the driver is no longer waiting for this carrier. */
  onNoRequest: () => unknown
  onConfirm: () => unknown
  onOtherCarrierAcceptedRequest: () => unknown
}

/** Shows the driver's request to join a carrier, and the carrier's answer. */
export function CarrierRequestSent(props: CarrierRequestSentProps) {
  const { carrierInfo, onNoRequest, onConfirm, onOtherCarrierAcceptedRequest } = props
  const dispatch = useAppDispatch()
  // Without a request in the store, the fallback has no entry in `texts`, so the driver sees the
  // waiting text, a back button and REFRESH.
  const status = useAppSelector(
    state => state.wizard.carrierSelection?.joinCarrierRequestStatus ?? '',
  )
  // An accepted status alone doesn't highlight the row. The carrier in the store must also be the
  // one this screen was opened for.
  const isJoined = useAppSelector(({ carrier }) => carrier?.remoteId === carrierInfo.remoteId)
  const [isCanceling, setCanceling] = useState(false)
  const { prompt, attempt, getRequest, hasCarrier, showNotice, showAcceptedRequest } =
    useJoinNotice(onOtherCarrierAcceptedRequest)

  const leave = () => attempt(onNoRequest)

  const refresh = () =>
    attempt(async () => {
      await dispatch(refreshCarrierRequestStatus(carrierInfo))
      // Looks for a different carrier only. An answer from this one needs no extra step, because a
      // new status in the store renders the screen again.
      if (hasCarrier({ otherThan: carrierInfo })) showAcceptedRequest()
    })

  // Ends in one of two ways. If the cancelation succeeds, or fails but no request is left after
  // the refresh, the modal closes and the driver leaves. If a request still exists, the modal
  // closes and the driver stays here with an explanation.
  const cancelRequest = async () => {
    try {
      await dispatch(cancelCarrierRequest(carrierInfo))
    } catch (error) {
      // The carrier may have answered in the meantime, or only the backend's response got lost.
      await dispatch(refreshCarrierRequestStatus(carrierInfo)).catch(() => {})
      // Asks again through getRequest, because `status` in this closure still has the value from
      // the render that created the handler, before the refresh.
      if (getRequest().status) {
        setCanceling(false)
        // Having a carrier takes precedence over the failed cancelation. Otherwise the original
        // error is described, not one from the refresh, which is swallowed above.
        if (hasCarrier()) showAcceptedRequest()
        else showNotice({ text: describeFailure(error) })
        // Skips leave() below, which is meant for a driver without a request.
        return
      }
    }
    setCanceling(false)
    await leave()
  }

  const getLeftButton = () => {
    // Pending only opens the question; nothing is canceled until YES is pressed. An accepted
    // request has no left button at all, so CONFIRM is the only header button. Other statuses can
    // go back directly.
    if (status === Pending) return cancelButton(() => setCanceling(true))
    return status !== Accepted && backButton(leave)
  }

  return (
    <Screen
      header={{
        left: getLeftButton(),
        title: RequestStatus._toHeaderText(status),
        right: status === Accepted && doneButton('CONFIRM', onConfirm),
      }}
    >
      <ScrollView contentContainerStyle={screenStyles.column}>
        <Text style={screenStyles.text} aria-live="polite">
          {texts.get(status) ?? waitingText}
        </Text>
        <CarrierRow carrier={carrierInfo} isSelected={status === Accepted && isJoined} />
        {status !== Accepted && status !== Rejected && (
          <View style={styles.refresh}>
            <IconButton
              image={<FontAwesomeIcon name="refresh" size={iconSize} color={Colors.goldColor} />}
              text="REFRESH"
              fontSize={normalText}
              width={100 * scaleFactor}
              height={90 * scaleFactor}
              onPress={refresh}
            />
          </View>
        )}
      </ScrollView>
      <ModalProxy visible={isCanceling} fullScreen animation="slide" aria-label="Cancel request">
        <View style={styles.question}>
          <Text style={screenStyles.centeredText}>
            You are about to cancel your request to join{' '}
            <Text style={CommonStyles.sansBold}>{carrierInfo.name}</Text>. Do you want to proceed
            with the cancelation?
          </Text>
          <Button text="YES" {...wideButton} onPress={cancelRequest} />
          <Button text="NO" {...wideButton} onPress={() => setCanceling(false)} />
        </View>
      </ModalProxy>
      {prompt}
    </Screen>
  )
}

/**
 * Used for each status that has no entry in `texts`, which includes Pending.
 */
const waitingText =
  'We just sent a request to your fleet to authorize your email address for driving with our ELD device. You will receive a notification if they have approved you.'

const texts = new Map<string, string>([
  [Accepted, 'Your carrier has approved your account! Please continue on.'],
  [
    Rejected,
    'The carrier you selected has rejected your request. Please go back to select another carrier to send a request to.',
  ],
])

const { normalText } = Scaling.fontSizes
const iconSize = 40 * scaleFactor
const wideButton = { width: 290 * scaleFactor, height: 44 * scaleFactor, fontSize: normalText }

const styles = StyleSheet.create({
  refresh: { alignItems: 'center', marginTop: 20 * scaleFactor },
  question: {
    ...screenStyles.column,
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 20 * scaleFactor,
  },
})
