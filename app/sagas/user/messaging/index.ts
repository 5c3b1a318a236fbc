import { checkTtsStatus, loadNotificationSound, logout } from 'app/actions/messaging'
import { putResolve, shield, thread, waitForInterrupt } from 'app/core/tasks'
import { attempt } from './attempt'
import { keepConnected } from './keepConnected'
import { loadMissed } from './loadMissed'
import { sendQueue } from './sendQueue'

/** Keeps the driver in the chat, and sends what the driver writes. */
export function* messagingTask() {
  try {
    // The chat doesn't wait for an engine that may not answer.
    yield* thread(prepareAnnouncements)
    yield* thread(keepConnected)
    yield* thread(loadMissed)
    yield* thread(sendQueue)
    yield* waitForInterrupt()
  } finally {
    yield* shield(() => attempt(logout()))
  }
}

function* prepareAnnouncements() {
  yield* putResolve(loadNotificationSound())
  yield* putResolve(checkTtsStatus())
}
