/** How close the driver is to a limit of the hours of service. */
export const DrivingStatus = {
  Normal: 'normal',
  Warning: 'warning',
  Violation: 'violation',
} as const

/**
 * The union of the values above: 'normal' fits this type, but the key 'Normal' doesn't. It shares
 * the object's name, so one import can serve for both.
 */
export type DrivingStatus = (typeof DrivingStatus)[keyof typeof DrivingStatus]

export const DrivingAlertTypes = {
  DrivingBreak: 'drivingBreak',
  DrivingLimit: 'drivingLimit',
  DutyShift: 'dutyShift',
  DutyCycle: 'dutyCycle',
  DrivingBreakInDrivingTimeMode: 'drivingBreakInDrivingTimeMode',
  DutyShiftPendingLongSBDeduction: 'dutyShiftPendingLongSBDeduction',
  DutyShiftPendingShortOFFSBDeduction: 'dutyShiftPendingShortOFFSBDeduction',
} as const

/**
 * The pending types are for time over a limit that a later rest may still undo. HOS violations
 * cover driving over a limit, and warnings the whole time over it.
 */
export const ViolationTypes = {
  HOSPendingWarning: 'HOS_PENDING_WARNING',
  HOSWarning: 'HOS_WARNING',
  HOSPendingViolation: 'HOS_PENDING_VIOLATION',
  HOSViolation: 'HOS_VIOLATION',
  FormManner: 'FORM_MANNER',
} as const

/**
 * The first four go with the HOS types.
 */
export const ViolationSubtypes = {
  DrivingBreak: 'BREAK_NOT_TAKEN',
  DrivingLimit: 'SHIFT_DRIVE_TIME_EXCEEDED',
  DutyShift: 'SHIFT_TIME_EXCEEDED',
  DutyCycle: 'CYCLE_TIME_EXCEEDED',
  UnsignedLog: 'UNSIGNED_LOG',
  MissingShipping: 'MISSING_SHIPPING',
  MissingLocation: 'MISSING_LOCATION',
  MissingTrailer: 'MISSING_TRAILER',
  UnidentifiedDriving: 'UNIDENTIFIED_DRIVING',
  ImproperUse: 'IMPROPER_USE',
} as const
