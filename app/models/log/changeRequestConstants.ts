import { nameTable } from 'app/core/nameTable'

/** Change requests are downloaded for this many days before today. */
export const MaxDaysToSyncChangeRequests = 14

export const ChangeRequestTypes = nameTable(
  // The backend uses this type for a single field. The app turns it into EDIT_HEADER_FIELDS.
  'EDIT_HEADER_FIELD',
  'EDIT_HEADER_FIELDS',
  'EDIT_ELD_EVENT',
  'ASSIGN_LOCAL_ELD_EVENTS',
  'ASSIGN_ELD_EVENTS',
  'CHANGE_REQUEST_CLOSED',
  'ASSIGN_UNIDENTIFIED_ELD_EVENTS',
)

export const ChangeRequestUserRoles = nameTable('CO_DRIVER', 'MANAGER', 'UNIDENTIFIED')

export const ChangeRequestStatus = {
  /** Received, but not applied to the logs yet. */
  PENDING: 'PENDING',
  /** Applied to the logs and waiting for the driver's answer. */
  LOCALLY_OPENED: 'LOCALLY_OPENED',
  ACCEPTED: 'ACCEPTED',
  REJECTED: 'REJECTED',
  /** Rejected without asking the driver. */
  INVALID: 'INVALID',
  PARTIALLY_ACCEPTED: 'PARTIALLY_ACCEPTED',
} as const

export const EditEldEventTypes = nameTable('CREATE_EVENT', 'EDIT_EVENT', 'DELETE_EVENT')
