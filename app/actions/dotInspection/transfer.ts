import { withBusyFlag } from 'app/actions/busy'
import { assert } from 'app/core/assert'
import { limitTime } from 'app/core/async/limitTime'
import { sleep } from 'app/core/async/sleep'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import type { Report } from 'app/models/reports/Report'
import { getAccessToken } from 'app/reducers/user'
import type { AsyncAction } from 'app/types'
import { generateReports } from './generateReports'
import { generateTextReports } from './outputs'
import {
  type FmcsaTransfer,
  type FmcsaTransferProtocol,
  FmcsaTransferProtocols,
  SET_FMCSA_TRANSFER,
} from './types'
import { uploadReport } from './uploadReport'

interface TransferRequest {
  /** The officer's comment. */
  comment: string
  /** How many days before today are included. */
  numberOfDays: number
  protocol: FmcsaTransferProtocol
}

const logger = getLogger('app.actions.dotInspection')

const protocolNames = {
  [FmcsaTransferProtocols.WebServices]: 'fmcsa-web-services',
  [FmcsaTransferProtocols.Email]: 'fmcsa-email',
} as const

/** After this time, the driver gets the screens back, to show the officer the logs on the phone. */
const maxWaitMs = 20_000
/** After this time, no officer is still waiting for the logs. */
const limitMs = 30 * 60_000
const retryMs = 10_000

/**
 * Asks the backend to send the logs to the regulator. If that takes long, the driver gets the
 * screens back, and the store shows the result later. A logout or the next transfer ends this one.
 */
export const transferReportsToFMCSA = (request: TransferRequest): AsyncAction<FmcsaTransfer> =>
  withBusyFlag('SENDING REPORTS', ({ backend, dispatch, getState }) => {
    const begun: FmcsaTransfer = { transactionId: null, failure: null }
    dispatch({ type: SET_FMCSA_TRANSFER, transfer: begun })
    const isOn = () => getState().fmcsaTransfer === begun
    const end = (transfer: FmcsaTransfer) => {
      if (isOn()) dispatch({ type: SET_FMCSA_TRANSFER, transfer })
      return transfer
    }
    let isAwaited = true

    const transfer = async () => {
      const { id } = await dispatch(prepareReport(request))
      const upload = dispatch(keepUploading(id!, () => isOn() && !isAwaited))
      const cutOff = new BackendError(BackendError.ConnectionFailed)
      const { remoteId } = await limitTime(upload, limitMs, cutOff)
      assert(remoteId, 'Report object has invalid remote id.')
      if (!isOn()) return begun
      // Never retry this, because the regulator would get the logs again each time.
      const protocol = protocolNames[request.protocol]
      const accessToken = getAccessToken(getState())
      const transactionId = await backend.sendReportToFMCSA(accessToken, remoteId, protocol)
      return end({ transactionId, failure: transactionId ? null : 'There is no transaction id.' })
    }
    const outcome = transfer().catch(error => {
      end({ transactionId: null, failure: toError(error).message })
      throw error
    })
    const timeout = sleep(maxWaitMs).then(() => {
      isAwaited = false
      return begun
    })
    return Promise.race([outcome, timeout])
  })

const prepareReport =
  ({ comment, numberOfDays }: TransferRequest): AsyncAction<Report> =>
  async ({ dispatch, getState }) => {
    const { dailyLogs, user } = getState()
    assert(
      !user?.isELogging,
      'Logs can only be transferred from an account. The officer can view them on this phone instead.',
    )
    assert(dailyLogs.today, 'There are no logs yet.')
    await dispatch(generateReports({ today: dailyLogs.today.date, numberOfDays, comment }))
    return dispatch(generateTextReports())
  }

/**
 * Uploads the report separately, because the rest of the sync can take longer than an officer
 * waits. If the connection is lost, tries again while `canRetry` returns true.
 */
const keepUploading =
  (id: number, canRetry: () => boolean): AsyncAction<Report> =>
  async ({ dispatch }) => {
    while (true) {
      try {
        return await dispatch(uploadReport(id))
      } catch (error) {
        const isCutOff = BackendError.matchesCode(error, BackendError.ConnectionFailed)
        if (!isCutOff || !canRetry()) throw error
        logger.debug(`report=${id} did not get through, trying again`)
        await sleep(retryMs)
        // The next driver must not send the logs of the previous one.
        if (!canRetry()) throw error
      }
    }
  }
