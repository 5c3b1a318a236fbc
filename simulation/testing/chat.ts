import { setTimeout } from 'node:timers/promises'
import { advanceTime, startClock } from './clock'
import { startLoggedInPhone } from './office'

/** Logs the driver in to the chat. The dispatcher only writes what the test says. */
export async function startChat() {
  startClock('2024-03-04T12:00:00Z')
  const phone = await startLoggedInPhone()
  await phone.office.setDispatcher({ is_quiet: true })
  await until(() => phone.getState().messages.chatChannels.length > 0)
  return phone
}

/** Lets time pass until the condition is true. */
export async function until(isTrue: () => boolean) {
  for (let seconds = 0; !isTrue(); seconds++) {
    if (seconds > 1000) throw new Error('it does not come true')
    await advanceTime({ seconds: 1 })
    // The test's clock doesn't control the disk.
    await setTimeout(1)
  }
}
