/** The settings of `.env`, as they were when the application was built. */
export type BuildConfig = Readonly<Record<string, unknown>>
