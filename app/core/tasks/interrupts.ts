/**
 * Thrown into a task to stop it. Both errors are created once, because a stack trace for each
 * stopped task would take time.
 */
export const INTERRUPT = signal('the task was interrupted')
export const KILL = signal('the task was killed')

export function isInterrupt(error: unknown): boolean {
  return error === INTERRUPT || error === KILL
}

/**
 * Call this first in a `catch` that handles failures. Otherwise, it would also catch the signal
 * that stops the task.
 */
export function rethrowInterrupt(error: unknown) {
  if (isInterrupt(error)) throw error
}

function signal(message: string) {
  const error = new Error(message)
  error.name = 'Interrupt'
  return error
}
