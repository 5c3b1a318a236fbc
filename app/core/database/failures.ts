import { toError } from 'app/core/errors'

// SQLite's codes don't get through the bindings of all platforms, but its texts do.
const damage = /database disk image is malformed|malformed database schema|file is not a database/
const noSpace = /database or disk is full/

/** Whether the file itself is damaged. */
export const isDamage = (error: unknown) => damage.test(toError(error).message)

export const isOutOfSpace = (error: unknown) => noSpace.test(toError(error).message)
