import { createDeferred } from 'app/core/async/Deferred'
import { limitTime } from 'app/core/async/limitTime'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { speech } from 'app/platform/speech'

const logger = getLogger('app.services.voice')

// The phone can only say one text at a time. Turn instructions have priority over messages.
let turn: Promise<void> | null = null
let message: object | null = null
let cutOff = () => {}

/** Says a turn instruction at once, and interrupts whatever the phone is saying. */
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
 * Reads a message aloud in place of the previous one. It waits for turn instructions, and starts
 * again if one interrupts it, because half a message is useless. Resolves when the message was said
 * or stopped.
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

/** Returns false if the speech was interrupted. */
async function say(text: string) {
  cutOff()
  const cut = createDeferred<boolean>()
  cutOff = () => cut.resolve(false)
  const said = speech.say(text.slice(0, speech.maxLength)).then(() => true)
  try {
    return await limitTime(Promise.race([cut.promise, said]), getLimit(text))
  } catch (error) {
    // Otherwise, a speech engine that was stuck could still say the text later.
    speech.stop()
    throw error
  }
}

function stop() {
  cutOff()
  speech.stop()
}

/**
 * How long speaking a text may take, in milliseconds. Some engines never report that they are done.
 */
const getLimit = (text: string) => 10_000 + 200 * text.length
