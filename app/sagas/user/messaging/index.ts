import { checkTtsStatus, loadNotificationSound, logout } from 'app/actions/messaging'
import { putResolve, shield, thread, waitForInterrupt } from 'app/core/tasks'
import { attempt } from './attempt'
import { keepConnected } from './keepConnected'
import { loadMissed } from './loadMissed'
import { sendQueue } from './sendQueue'

/** Keeps the driver connected to the chat, and sends the driver's messages. */
export function* messagingTask() {
  try {
    // Use a separate thread, because the speech engine may not respond.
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
