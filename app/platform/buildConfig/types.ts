/** The settings from `.env` when the app was built. */
export type BuildConfig = Readonly<Record<string, unknown>>
