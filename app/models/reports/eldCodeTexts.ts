/*
 * Holds the display texts for the codes in ELD events, in a long form per kind of code and a short
 * form by event type and code. findCodeText looks a code up in one of these tables and logs the
 * codes it can't find.
 */
import { getLogger } from 'app/core/logging'

const logger = getLogger('app.models.reports')

type Texts = Readonly<Record<string, string>>

export const dutyStatusMap: Texts = {
  1: 'Off Duty',
  2: 'Sleeper Berth',
  3: 'Driving',
  4: 'On Duty not driving',
}
export const useTypeMap: Texts = { 0: 'Normal Use', 1: 'Personal Conveyance', 2: 'Yard Move' }
export const eventSourceMap: Texts = { 1: 'ELD', 2: 'driver', 3: 'carrier', 4: 'assumed from UD' }
/**
 * The field reader writes 2 for intermediate logs during personal conveyance and 1 otherwise.
 */
export const intermediateLogMap: Texts = {
  1: 'Intermediate Conventional',
  2: 'Intermediate Low Res.',
}
export const recordStatusMap: Texts = {
  1: 'active',
  2: 'inactive changed',
  3: 'inactive change requested',
  4: 'inactive change rejected',
}
export const errorMap: Texts = {
  1: 'ELD Malfunction Logged',
  2: 'ELD Malfunction Cleared',
  3: 'Diagnostic Event Logged',
  4: 'Diagnostic Event Cleared',
}
export const loginLogoutMap: Texts = { 1: 'Authenticated ELD Login', 2: 'Authenticated ELD Logout' }
/**
 * The even codes are the less precise variants: during personal conveyance, a power-down is
 * written as 4 instead of 3.
 */
export const powerUpDownMap: Texts = {
  1: 'Power-Up Conventional',
  2: 'Power-Up Low Res.',
  3: 'Power-Down Conventional',
  4: 'Power-Down Low Res.',
}

/** Texts by event type and code, short enough for a table column. */
export const shortCodeTexts: Readonly<Record<string, Texts>> = {
  1: { 1: 'OFF', 2: 'SB', 3: 'D', 4: 'ON' },
  2: { 1: 'INT', 2: 'INT LOW' },
  3: { 0: 'PC / YM CLEARED', 1: 'PC', 2: 'YM' },
  5: { 1: 'LOGIN', 2: 'LOGOUT' },
  6: { 1: 'ENG ON', 2: 'ENG ON LOW', 3: 'ENG OFF', 4: 'ENG OFF LOW' },
  7: { 1: 'MALFUNCTION', 2: 'MAL CLEARED', 3: 'DIAGNOSTIC', 4: 'DIAG CLEARED' },
}

/**
 * Returns the text for a code. An unknown code is only logged, so that the officer can still see
 * everything else.
 */
export function findCodeText(texts: Texts | undefined, code: string | null) {
  // The table itself may be undefined, as when shortCodeTexts has no entry for an event type.
  const text = texts?.[code ?? '']
  if (text === undefined) logger.error(`there is no text for the ELD code ${code}`)
  // Undefined for an unknown code, so callers need their own substitute.
  return text
}
