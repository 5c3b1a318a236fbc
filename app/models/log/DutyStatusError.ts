/*
 * Pairs each reason for refusing a duty status with the message for it.
 */
import { createErrorClass } from 'app/core/createErrorClass'
import { nameTable } from 'app/core/nameTable'

/**
 * The keys are also the error's codes, so a new reason needs only an entry here.
 */
const messages = {
  VehicleInMotion: 'You cannot change your current duty status when the vehicle is in motion.',
  LaterChange: 'Your log already has a later duty status.',
}

/** The reason why the driver can't change the current duty status. */
export class DutyStatusError extends createErrorClass(
  'DutyStatusError',
  nameTable(...(Object.keys(messages) as (keyof typeof messages)[])),
  code => messages[code as keyof typeof messages],
  'reason for refused duty status was not recognized',
) {}
