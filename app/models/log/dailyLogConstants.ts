import { nameTable } from 'app/core/nameTable'

/** How many days of logs are synced with the backend, and how many the driver can still edit. */
export const MaxDaysToSync = 16
export const MaxEditableDays = 14
/** Status changes that are less than this many seconds apart belong to the same entry. */
export const DuplicateEventThreshold = 3

/** The types of daily log events. */
export const EventTypes = nameTable(
  'INIT_LOG',
  'EDIT_HEADER_FIELDS',
  'ADD_USER',
  'ADD_VEHICLE',
  'DISCONNECT_VEHICLE',
  'ADD_ELD_EVENT',
  'EDIT_ELD_EVENT_STATUS',
  'CLOSE_CHANGE_REQUEST',
  'ADD_LOCK',
  'UPDATE_LOCK_PROPERTIES',
  'RELEASE_LOCK',
  'MIGRATE_DAILY_LOG',
  'ADD_VIOLATION',
  'UPDATE_VIOLATION',
)

export const DailyLogMigrationTypes = nameTable('INIT_DUTY_STATUS_HISTORY')
export const LockReasons = nameTable('CO_DRIVER_DRIVING_TIME')

export const LogRenderEventTypes = {
  All: 'all',
  Driver: 'driver',
  Unidentified: 'unidentified',
} as const

export const LogIssueTypes = {
  NoSignature: 'noSignature',
  EventsMissingLocation: 'eventsMissingLocation',
  UnidentifiedRecords: 'unidentifiedDrivingRecords',
  FleetManagerEdits: 'fleetManagerLogEdits',
  FleetManagerHeaderEdits: 'fleetManagerLogHeaderEdits',
  CoDriverDrivingTime: 'coDriverDrivingTime',
  AssignEldEvents: 'assignEldEvents',
} as const

export const LogIssueStatus = {
  Unprocessed: 'unprocessed',
  Accepted: 'accepted',
  Rejected: 'rejected',
} as const

/** The hours-of-service violations that a log can have. */
export const ViolationTypes = {
  DrivingLimit: 'drivingLimit',
  NoBreak: 'noBreak',
  OnDutyShift: 'onDutyShift',
  OnDutyCycle: 'onDutyCycle',
} as const

export const DutyStatusEventTypes = {
  UseTypeChange: 'useTypeChange',
  DutyStatusChange: 'dutyStatusChange',
} as const

export const SelectedVehicleTypes = {
  Connected: 'connected',
  Searched: 'searched',
  DailyLog: 'dailyLog',
} as const

/**
 * A duty status as the driver sees it, including the special uses personal conveyance and yard
 * move.
 */
export const DutyStatus = {
  OffDuty: 'offDuty',
  SleeperBerth: 'sleeperBerth',
  OnDuty: 'onDuty',
  Driving: 'driving',
  PersonalConveyance: 'personalConveyance',
  YardMove: 'yardMove',
  Invalid: '',
  _toString(status: string) {
    const label = dutyStatusLabels[status]
    if (!label) throw new Error('unknown duty status type')
    return label
  },
} as const

export type DutyStatus = Extract<(typeof DutyStatus)[keyof typeof DutyStatus], string>

const dutyStatusLabels: Record<string, string> = {
  offDuty: 'OFF DUTY',
  sleeperBerth: 'SLEEPER BERTH',
  onDuty: 'ON DUTY\nNOT DRIVING',
  driving: 'DRIVING',
  personalConveyance: 'OFF DUTY PERSONAL CONVEYANCE',
  yardMove: 'ON DUTY YARD MOVE',
  '': 'INVALID',
}

export const EventSources = {
  Driver: 'driver',
  CoDriver: 'codriver',
  Carrier: 'carrier',
  ELD: 'eld',
  /** Recorded by the ELD while no driver was identified, and accepted by the driver later. */
  Assumed: 'assumed',
  _toString: (source: string) => eventSourceLabels[source] ?? 'Unknown',
} as const

const eventSourceLabels: Record<string, string> = {
  driver: 'Driver',
  codriver: 'Co-Driver',
  carrier: 'Carrier',
  eld: 'ELD',
  assumed: 'ELD*',
}
