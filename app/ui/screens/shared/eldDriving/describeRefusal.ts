/*
 * Turns a failed driving time request into text for the driver. `getReason` extracts the backend's
 * reason, three known reasons get their own explanation and log entry, and anything else goes to
 * the general `describeFailure`.
 */
import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import type { CoDriver } from 'app/models/log/DailyLogParts'
import { getFullName } from 'app/models/profile/User'
import { describeFailure } from 'app/ui/components/describeFailure'

const logger = getLogger('app.ui.screens.shared.ApplyDrivingTime')

/**
 * Returns why the co-driver couldn't be offered the driving, and what the driver can do about it.
 */
export function describeRefusal(error: unknown, coDriver: CoDriver) {
  const name = getFullName(coDriver)
  switch (getReason(error)) {
    case 'InvalidCoDriver':
      logger.debug(
        `Invalid assign driving time request: invalid co-driver ${coDriver.remoteId} ${name}.`,
      )
      return `Invalid driving time request: intended recipient did not have you as the co-driver. Ask ${name} to add you as the co-driver on the affected date(s).`
    case 'DrivingTimeConflict':
      logger.debug('Invalid assign driving time request: driving time conflict.')
      return "Invalid driving time request: there is a driving time conflict in the co-driver's daily logs."
    case 'MissingDailyLogs':
      logger.debug('Invalid assign driving time request: missing daily logs.')
      return 'Invalid driving time request: the co-driver has not created daily logs on the affected date(s).'
    default:
      return describeFailure(error)
  }
}

function getReason(error: unknown) {
  // Other errors, such as a lost connection, have no reason to look up and end in the default
  // case.
  if (!BackendError.matchesCode(error, BackendError.InvalidRequest)) return undefined
  // Only the first error counts. If the list is missing or empty, `first` is undefined and so is
  // the reason.
  const [first] = (error as BackendError).errors ?? []
  return (first as { reason?: unknown } | undefined)?.reason
}
