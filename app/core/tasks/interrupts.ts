/** Thrown into a task to end it. One object each: stopping a task should cost no stack trace. */
export const INTERRUPT = signal('the task was interrupted')
export const KILL = signal('the task was killed')

export function isInterrupt(error: unknown): boolean {
  return error === INTERRUPT || error === KILL
}

/** First line of a `catch` that mends failures, so that it leaves the end of the task alone. */
export function rethrowInterrupt(error: unknown) {
  if (isInterrupt(error)) throw error
}

function signal(message: string) {
  const error = new Error(message)
  error.name = 'Interrupt'
  return error
}
