import { createErrorClass } from 'app/core/createErrorClass'

const messages: Record<string, string> = {
  VehicleInMotion: 'You cannot change your current duty status when the vehicle is in motion.',
}

/** Why the driver's change of the current duty status is refused. */
export class DutyStatusError extends createErrorClass(
  'DutyStatusError',
  { VehicleInMotion: 'VehicleInMotion' },
  code => messages[code],
  'reason for refused duty status was not recognized',
) {}
