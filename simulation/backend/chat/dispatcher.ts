/*
 * Plays a dispatcher who reads a driver's message, types for a while and answers with a canned
 * sentence. Each new message starts its own run of `answer`, which checks before every step
 * whether it should still go on. The answer itself depends on the words in the message and on its
 * index, so the same message at the same place gets the same reply.
 */
import { sleep } from 'app/core/async/sleep'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import type { ChannelRow, ChatMessageRow } from '../tables'
import { type ChatServer, findMember } from './ChatServer'
import { DISPATCHER, SYSTEM } from './people'

const logger = getLogger('app.services.backend.mock')

/** Lets the dispatcher read and answer drivers' messages automatically, unless she is quiet. */
export function startDispatcher(chat: ChatServer) {
  chat.addListener('message', message => {
    // Her own answers raise this event too. Without this check she would answer herself forever.
    if (message.author === DISPATCHER || message.author === SYSTEM) return
    // Nobody awaits the answer, so a failure has to be caught here or it would become an unhandled
    // rejection.
    answer(chat, message).catch(error =>
      logger.error(`the dispatcher does not answer, error=${describeError(error)}`),
    )
  })
}

async function answer(chat: ChatServer, message: ChatMessageRow) {
  // How many milliseconds to wait before each step.
  const steps: [number, (channel: ChannelRow) => void][] = [
    [900, channel => chat.read(channel, DISPATCHER, 'all')],
    [700, channel => chat.setTyping(channel, DISPATCHER, true)],
    [2000, channel => chat.write(channel, DISPATCHER, chooseAnswer(message))],
  ]
  for (const [delay, act] of steps) {
    await sleep(delay)
    // The row is fetched again after each wait, because members may have changed or the channel
    // may be gone by then.
    const channel = chat.db.channels.get(message.channel_id)
    // A newer message ends this run and starts its own, so several messages in quick succession
    // get one answer, 3.6 seconds or a little more after the last.
    const isLatest = chat.getMessages(message.channel_id).at(-1) === message
    if (!channel || !findMember(channel, DISPATCHER) || !isLatest || chat.isDispatcherQuiet) return
    act(channel)
    // Saves after each step, so the read position is stored before the answer is written.
    await chat.db.save()
  }
}

function chooseAnswer({ text, index }: ChatMessageRow) {
  // The last topic matches any text, so there is always a result. "Stuck in traffic, thanks"
  // matches the topic of delays before that of thanks, and at index 5 it gets answer 5 % 2 = 1,
  // the second one.
  const [, answers] = topics.find(([words]) => words.test(text))!
  return answers[index % answers.length]
}

/** The first topic whose words occur in the message counts. */
const topics: [RegExp, readonly string[]][] = [
  [
    /\b(accident|crash|hurt|emergency)\b/i,
    ['Are you safe? If anybody is hurt, call 911 first. I am calling you right now.'],
  ],
  [
    /\b(flat|tire|broke|breakdown|engine|leak|check engine)\b/i,
    [
      'Pull over where it is safe. I am calling road service, they will ring you within ten minutes.',
      'Got it. Write it into your inspection report, and I will send somebody from the shop.',
    ],
  ],
  [
    /\b(late|traffic|delay(ed)?|snow|ice|stuck|jam)\b/i,
    [
      'Thanks for the heads-up. I will tell the receiver, take it easy out there.',
      'No problem, I will move the appointment. What is your new ETA?',
    ],
  ],
  [
    /\b(hours|tired|break|sleep|rest|clock)\b/i,
    [
      'Take your break. The load can wait, your hours cannot.',
      'Park at the next truck stop and rest. I will tell the customer.',
    ],
  ],
  [
    /\b(dock|door|gate|arrived|here|check(ed)? in)\b/i,
    [
      'Great. Check in at the guard shack, they will give you a door.',
      'Good timing. They are expecting you, ask for Luis at receiving.',
    ],
  ],
  [
    /\b(empty|unloaded|done|delivered|loaded)\b/i,
    [
      'Nice work. Send me a picture of the signed papers, and I will find you a reload.',
      'Perfect. Your next load is coming in a minute.',
    ],
  ],
  [/\b(fuel|diesel|gas)\b/i, ['Use the fuel card at the next truck stop, it is good for 150 gal.']],
  [/\b(thanks|thank you|thx|bye)\b/i, ['You bet. Drive safe!', 'Any time. Safe travels!']],
  [
    /\b(hi|hello|hey|morning|evening)\b/i,
    ['Hi! How is the road today?', 'Hello! What do you need?'],
  ],
  [/\?/, ['Let me check and get back to you.', 'Good question, give me five minutes.']],
  [/^/, ['Copy that.', 'Got it, thanks.', 'OK, I have noted it.']],
]
