/*
 * Starts a firmware update and follows it through progress reports. The busy token made at the
 * start travels in the action's `context`, and the last report has to bring it back so that the
 * busy flag can be cleared.
 */
import { clearBusyFlag, setBusyFlag } from 'app/actions/busy'
import { getLogger } from 'app/core/logging'
import type { AsyncAction, FunctionAction } from 'app/types'
import { addAutoConnectDevice, setAutoConnectFlag } from './autoConnect'
import { startManagementMode } from './management'
import {
  BEGIN_FIRMWARE_UPGRADE,
  FIRMWARE_UPGRADE_PROGRESS,
  FORCE_FIRMWARE_CHECK,
  type UpgradeProgress,
} from './types'

const logger = getLogger('app.actions.device')

export const forceFirmwareCheck = () => ({ type: FORCE_FIRMWARE_CHECK })

/**
 * Starts a firmware update. The module restarts afterward, and the phone then has to connect to it
 * automatically.
 */
export const beginFirmwareUpgrade =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const { connectedTo } = getState().device
    if (!connectedTo) return
    // The module has to be on the list for automatic connection before the update begins, because
    // it restarts afterward. The management flag is cleared for the same reason: it would block
    // that connection.
    await dispatch(addAutoConnectDevice(connectedTo))
    dispatch(setAutoConnectFlag('management', false))
    const busyToken = dispatch(setBusyFlag('UPDATING DEVICE'))
    dispatch({ type: BEGIN_FIRMWARE_UPGRADE, context: { busyToken } })
  }

export interface UpgradeReport extends Omit<UpgradeProgress, 'upgradeState'> {
  state?: UpgradeProgress['upgradeState']
}

export const firmwareUpgradeProgress =
  ({ state: upgradeState, ...report }: UpgradeReport): FunctionAction<void> =>
  ({ dispatch, getState }) => {
    dispatch({ type: FIRMWARE_UPGRADE_PROGRESS, upgradeState, ...report })
    const { done, error, context } = report
    // Reports before the last one just update the progress in the store.
    if (!done) return
    if (context) {
      dispatch(clearBusyFlag(context.busyToken))
      // The screen where the update was started may be closed by now.
      if (getState().wizard._active.includes('connectEld')) dispatch(startManagementMode())
    }
    // The busy flag is already cleared here, so a failed update doesn't leave the screen blocked.
    if (!error) return
    logger.error(`firmware upgrade error ${error}`)
    dispatch(forceFirmwareCheck())
  }
