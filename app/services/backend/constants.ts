/** Tells the back-end which form of ELD records this application writes. */
export const ELD_VERSION = 3
