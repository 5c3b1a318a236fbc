/**
 * Builds the message that tells the user which header field of a daily log is locked, naming it by
 * its path.
 */
export const describeLock = (path: string) =>
  `Header field "${path}" of the daily log is locked and cannot be edited.`
