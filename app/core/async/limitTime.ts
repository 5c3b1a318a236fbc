import { createDeferred } from './Deferred'

/** Rejects if the work takes longer. The work itself continues, and its outcome is ignored. */
export async function limitTime<T>(
  work: Promise<T>,
  milliseconds: number,
  error?: Error,
): Promise<T> {
  const limit = createDeferred<never>()
  const timer = setTimeout(
    () => limit.reject(error ?? new Error(`took over ${milliseconds / 1000} s`)),
    milliseconds,
  )
  try {
    return await Promise.race([work, limit.promise])
  } finally {
    clearTimeout(timer)
  }
}
