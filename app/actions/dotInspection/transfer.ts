import { withBusyFlag } from 'app/actions/busy'
import { forceSync } from 'app/actions/sync'
import { assert } from 'app/core/assert'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { SyncResources } from 'app/models/syncResources'
import { getAccessToken } from 'app/reducers/user'
import type { AsyncAction } from 'app/types'
import {
  type FmcsaTransferProtocol,
  FmcsaTransferProtocols,
  SET_FMCSA_TRANSACTION_ID,
} from './types'
import { uploadReport } from './uploadReport'

const logger = getLogger('app.actions.dotInspection')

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
    const report = getState().wizard.dotInspection?.report
    assert(report, 'Report object is invalid.')
    assert(report.id !== null, 'Report object has invalid id.')
    try {
      await dispatch(forceSync([SyncResources.UPLOAD_REPORTS]))
    } catch (error) {
      // Something else may have failed, which is none of the officer's concern.
      logger.warn(`the synchronisation before a transfer failed, error=${describeError(error)}`)
    }
    const { remoteId } = await dispatch(uploadReport(report.id))
    assert(remoteId, 'Report object has invalid remote id.')
    const accessToken = getAccessToken(getState())
    setId(await backend.sendReportToFMCSA(accessToken, remoteId, protocolNames[protocol]))
  })
