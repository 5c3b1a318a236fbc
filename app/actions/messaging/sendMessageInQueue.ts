import { withBusyFlag } from 'app/actions/busy'
import { shareWork } from 'app/core/async/shareWork'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { ChatError } from 'app/models/ChatError'
import { findEntry } from 'app/models/messaging/channelEntries'
import type { ChatMessage } from 'app/models/messaging/Messaging'
import { isSameMessage } from 'app/models/messaging/mergeMessages'
import type { AsyncAction, State } from 'app/types'
import { acknowledge, removeSent } from './acknowledge'
import { expectChannel } from './channels'
import { changeUnsent, storeChange } from './queue'
import { readMessagesAfter } from './readMessagesAfter'

const logger = getLogger('app.actions.messaging')

const share = shareWork<number | null, void>()

/**
 * Sends the first waiting message. Throws if it has to be retried. A call while a message is being
 * sent gets the result of that message.
 */
export const sendMessageInQueue =
  (tryNumber: number, showBusy = false): AsyncAction =>
  ({ chat, dispatch, getState }) =>
    share(chat, getState().user?.id ?? null, () => {
      const reason = tryNumber > 0 ? 'RESENDING MESSAGE' : 'SENDING MESSAGE'
      return dispatch(showBusy ? withBusyFlag(reason, sendNext()) : sendNext())
    })

/** Returns null if no message is waiting to be sent. */
export const findNextMessage = ({ messages }: State) =>
  messages.unsentMessages.find(
    ({ sendStatus }) => sendStatus !== 'refused' && sendStatus !== 'stranded',
  ) ?? null

const findUnsent = ({ messages }: State, message: ChatMessage) =>
  messages.unsentMessages.find(other => isSameMessage(other, message))

const sendNext =
  (): AsyncAction =>
  async ({ dispatch, getState }) => {
    const message = findNextMessage(getState())
    if (!message) {
      logger.error('sendMessageInQueue: the unsent messages queue is empty.')
      return
    }
    try {
      await dispatch(send(message))
    } catch (error) {
      const { attributes, createdAt, text } = message
      logger.warn(
        `cannot send message, createdAt=${createdAt} attributes=${JSON.stringify(attributes)} length=${text?.length} error=${describeError(error)}`,
      )
      const channelSid = findUnsent(getState(), message)?.chatChannelSid
      const isGone = ChatError.matchesCode(error, ChatError.ChannelNotFound)
      if (isGone && channelSid) await dispatch(expectChannel(channelSid))
      // The message has arrived anyway, or its channel is gone.
      const latest = findUnsent(getState(), message)
      if (!latest || latest.sendStatus === 'stranded') return
      const isRefused = ChatError.matchesCode(error, ChatError.MessageRefused)
      await dispatch(changeUnsent(latest, { sendStatus: isRefused ? 'refused' : 'failed' }))
      if (!isRefused) throw new Error('Failed to send message.', { cause: error })
    }
  }

const send =
  (message: ChatMessage): AsyncAction =>
  async ({ chat, dispatch, getState }) => {
    const channelSid = message.chatChannelSid ?? getState().messages.channelOrder[0]
    if (!chat.isOnline || !channelSid) throw new ChatError(ChatError.ConnectionFailed)
    // Store the channel before sending. After a restart, another channel may be the first one, and
    // would get the message, too.
    const waiting = await dispatch(storeChange(message, { chatChannelSid: channelSid }))
    const getEntry = () => findEntry(getState().messages.chatChannels, channelSid)
    if (!getEntry()) await dispatch(expectChannel(channelSid))
    if (waiting.triedAfter !== null) {
      await dispatch(readMessagesAfter(channelSid, waiting.triedAfter, Infinity, acknowledge))
    }
    const entry = getEntry()
    if (!entry) throw new ChatError(ChatError.ConnectionFailed)
    // An earlier try has worked, although its response was lost.
    if (!findUnsent(getState(), waiting)) return

    const triedAfter = waiting.triedAfter ?? entry.completeUpTo
    const sending = await dispatch(changeUnsent(waiting, { sendStatus: 'sending', triedAfter }))
    const index = await chat.sendMessage(channelSid, sending.text!, sending.attributes!)
    await dispatch(removeSent(sending, index))
  }
