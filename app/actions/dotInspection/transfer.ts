import { withBusyFlag } from 'app/actions/busy'
import { assert } from 'app/core/assert'
import { getAccessToken } from 'app/reducers/user'
import type { AsyncAction } from 'app/types'
import {
  type FmcsaTransferProtocol,
  FmcsaTransferProtocols,
  SET_FMCSA_TRANSACTION_ID,
} from './types'
import { uploadReport } from './uploadReport'

const protocolNames = {
  [FmcsaTransferProtocols.WebServices]: 'fmcsa-web-services',
  [FmcsaTransferProtocols.Email]: 'fmcsa-email',
} as const

/** Has the back-end send the report to the regulator, and keeps the transaction's id. */
export const transferReportsToFMCSA = (protocol: FmcsaTransferProtocol): AsyncAction =>
  withBusyFlag('SENDING REPORTS', async ({ backend, dispatch, getState }) => {
    const setId = (transactionId: string | null) =>
      dispatch({ type: SET_FMCSA_TRANSACTION_ID, transactionId })
    setId(null)
    const { user, wizard } = getState()
    assert(
      !user?.isELogging,
      'Logs can only be transferred from an account. The officer can view them on this phone instead.',
    )
    const report = wizard.dotInspection?.report
    assert(report, 'Report object is invalid.')
    assert(report.id !== null, 'Report object has invalid id.')
    // By itself: the rest of the synchronisation can take longer than an officer waits.
    const { remoteId } = await dispatch(uploadReport(report.id))
    assert(remoteId, 'Report object has invalid remote id.')
    const accessToken = getAccessToken(getState())
    setId(await backend.sendReportToFMCSA(accessToken, remoteId, protocolNames[protocol]))
  })
