/**
 * The days for which the phone waits for the backend's logs, because these may contain entries that
 * the phone lacks. Until they arrive, the phone's own logs of these days aren't uploaded.
 */
export type AwaitedDays = 'all' | readonly string[]

export const isAwaited = (days: AwaitedDays, date: string) => days === 'all' || days.includes(date)

export const areAnyAwaited = (days: AwaitedDays) => days === 'all' || days.length > 0
