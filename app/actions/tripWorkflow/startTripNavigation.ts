import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { findDriveUnderWay } from 'app/models/tripWorkflow/currentStep'
import type { DriveRoute } from 'app/models/tripWorkflow/tripSteps'
import type { AsyncAction } from 'app/types'
import { startNavigation } from '../mapping/routes'
import { describeFailure, describeLegs } from './calculateRoute'
import { planDrive } from './planDrive'
import { SET_DRIVE_ROUTE } from './types'

const logger = getLogger('app.actions.tripWorkflow')

/**
 * Guides the driver along the drive that has started. Stores its estimate, or the error, in the
 * trip's step.
 */
export const startTripNavigation =
  (): AsyncAction =>
  async ({ dispatch, getState, mapping: { sdk } }) => {
    const state = getState()
    const { activeWorkflow: workflow } = state.tripWorkflow
    const drive = findDriveUnderWay(workflow)
    if (!workflow || !drive) return
    let route: DriveRoute
    try {
      const plan = planDrive(drive, workflow.config, null, state)
      if (!plan) return logger.debug('startTripNavigation error: the current location is unknown')
      const { stops, options } = plan
      // Leave out the start if the navigation knows the position. Otherwise, a moving truck would
      // first be guided back to where it was a moment ago.
      const isLocated = await sdk.isReceivingGPSSignal()
      await dispatch(startNavigation(isLocated ? stops.slice(1) : stops, options))
      route = describeLegs(await sdk.getRouteLegs())
    } catch (error) {
      logger.debug(`startTripNavigation error: ${describeError(error)}`)
      route = describeFailure(error)
    }
    const stepIndex = workflow.progress!.activeStepIndex!
    dispatch({ type: SET_DRIVE_ROUTE, workflow, stepIndex, route })
  }
