import { refreshApprovedCarriers } from 'app/actions/carrierSelection'
import { describeError, toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { RequestStatus } from 'app/models/account/RequestStatus'
import type { Carrier } from 'app/models/ModelRegistry'
import type { State } from 'app/types'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch } from 'app/ui/hooks/store'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useStore } from 'react-redux'

const logger = getLogger('app.ui.screens.onboarding.useJoinNotice')

/** Notices for the screens on which a driver joins a carrier, while the carrier may act as well. */
export function useJoinNotice(onAcceptedRequest: () => unknown) {
  const dispatch = useAppDispatch()
  const { getState } = useStore<State>()
  const notice = useNotice()

  const hasCarrier = ({ otherThan }: { otherThan?: Carrier } = {}) => {
    const { carrier, wizard } = getState()
    const isAccepted = wizard.carrierSelection?.joinCarrierRequestStatus === RequestStatus.Accepted
    return isAccepted && (!otherThan || carrier?.remoteId !== otherThan.remoteId)
  }

  const showAcceptedRequest = () =>
    notice.showNotice({
      text: 'You have already sent an request to join a carrier and that request has been accepted.',
      buttonText: 'OK',
      icon: goodNews,
      onClose: onAcceptedRequest,
    })

  /** The carrier that the driver has by now is the better explanation. */
  const explainFailure = async (error: unknown) => {
    await dispatch(refreshApprovedCarriers()).catch(refreshError =>
      logger.debug(`cannot refresh the invitations, error=${describeError(refreshError)}`),
    )
    if (hasCarrier()) showAcceptedRequest()
    else notice.showNotice({ text: toError(error).message })
  }

  return { ...notice, hasCarrier, showAcceptedRequest, explainFailure }
}

const goodNews = (
  <FontAwesomeIcon name="check-circle" size={36 * scaleFactor} color={Colors.greenColor} />
)
