/** Tells the backend in which format this app writes ELD records. */
export const ELD_VERSION = 3
