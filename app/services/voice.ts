import { createDeferred } from 'app/core/async/Deferred'
import { limitTime } from 'app/core/async/limitTime'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { speech } from 'app/platform/speech'

const logger = getLogger('app.services.voice')

// The phone has one voice, and the turns of the way go first.
let turn: Promise<void> | null = null
let message: object | null = null
let cutOff = () => {}

/** In place of the last one. */
export function sayTurn(text: string) {
  const current = say(text)
    .catch(error => logger.debug(`a turn was not said, error=${describeError(error)}`))
    .then(() => {
      if (turn === current) turn = null
    })
  turn = current
}

export function stopTurn() {
  if (turn) stop()
}

/**
 * In place of the last one. It waits for a turn, and is begun anew after one that broke into it:
 * half a message is worth nothing. Ends when it was said or stopped.
 */
export async function sayMessage(text: string) {
  const current = {}
  message = current
  do {
    await endOfTurns()
  } while (message === current && !(await say(text)))
}

export function stopMessage() {
  message = null
  if (!turn) stop()
}

export async function endOfTurns() {
  while (turn) await turn
}

/** Gives whether nothing cut it off. */
async function say(text: string) {
  cutOff()
  const cut = createDeferred<boolean>()
  cutOff = () => cut.resolve(false)
  const said = speech.say(text.slice(0, speech.maxLength)).then(() => true)
  try {
    return await limitTime(Promise.race([cut.promise, said]), getLimit(text))
  } catch (error) {
    // An engine that wakes up later must not say it then.
    speech.stop()
    throw error
  }
}

function stop() {
  cutOff()
  speech.stop()
}

/** In milliseconds; some engines never tell that they have ended. */
const getLimit = (text: string) => 10_000 + 200 * text.length
