import { toError } from 'app/core/errors'

// SQLite's error codes get lost in the bindings of some platforms, but its texts don't.
const damage = /database disk image is malformed|malformed database schema|file is not a database/
const noSpace = /database or disk is full/

/** Returns true if the file itself is damaged. */
export const isDamage = (error: unknown) => damage.test(toError(error).message)

export const isOutOfSpace = (error: unknown) => noSpace.test(toError(error).message)
