import { refreshApprovedCarriers } from 'app/actions/carrierSelection'
import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { Carrier } from 'app/models/ModelRegistry'
import { RequestStatus } from 'app/models/profile/RequestStatus'
import type { State } from 'app/types'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch } from 'app/ui/hooks/store'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useStore } from 'react-redux'

const logger = getLogger('app.ui.screens.onboarding.useJoinNotice')

/**
 * Provides the notices for the screens on which a driver joins a carrier. The carrier may act at
 * the same time. `onPendingRequest` opens the request that blocks another one.
 */
export function useJoinNotice(onAcceptedRequest: () => unknown, onPendingRequest?: () => unknown) {
  const dispatch = useAppDispatch()
  const { getState } = useStore<State>()
  const notice = useNotice()

  /** Returns the driver's request as the backend last reported it. */
  const getRequest = () => {
    const { pendingRequests = [], joinCarrierRequestStatus = '' } =
      getState().wizard.carrierSelection ?? {}
    return { carrierId: pendingRequests[0], status: joinCarrierRequestStatus }
  }

  const hasCarrier = ({ otherThan }: { otherThan?: Carrier } = {}) =>
    getRequest().status === RequestStatus.Accepted &&
    (!otherThan || getState().carrier?.remoteId !== otherThan.remoteId)

  const showAcceptedRequest = () =>
    notice.showNotice({
      text: 'You have already sent an request to join a carrier and that request has been accepted.',
      buttonText: 'OK',
      icon: goodNews,
      onClose: onAcceptedRequest,
    })

  /** Loads the invitations again, because the actual state is uncertain after a failure. */
  const refreshInvitations = () =>
    dispatch(refreshApprovedCarriers()).catch(error =>
      logger.debug(`cannot refresh the invitations, error=${describeError(error)}`),
    )

  /** Shows the error, or the carrier that has accepted the driver by now, which explains more. */
  const explainFailure = (error: unknown) => {
    if (hasCarrier()) return showAcceptedRequest()
    const onClose = getRequest().carrierId ? onPendingRequest : undefined
    notice.showNotice({ text: toError(error).message, onClose })
  }

  return {
    ...notice,
    getRequest,
    hasCarrier,
    showAcceptedRequest,
    refreshInvitations,
    explainFailure,
  }
}

const goodNews = (
  <FontAwesomeIcon name="check-circle" size={36 * scaleFactor} color={Colors.greenColor} />
)
