/*
 * Connects the events of the chat to the store. `initialize` goes through the handler table once
 * and has `follow` register a listener for each key, with the one context that all handlers share.
 * A handler turns its event into dispatched actions or, for an invitation, into a call to the
 * chat. Work on channels, people and messages is passed on to the other actions, while changes to
 * a channel's own data are merged here.
 */
import { listen } from 'app/core/Emitter'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { pick } from 'app/core/pick'
import { getSid } from 'app/models/messaging/channelEntries'
import { ChatChannel, type TwilioMember } from 'app/models/messaging/Messaging'
import type { ChatEvents } from 'app/services/chat/types'
import type { ActionContext, AsyncAction } from 'app/types'
import { updateChatUserAvatar } from './avatars'
import { expectChannel, removeChannel, updateChannel } from './channels'
import { addMember, removeMember, updateMember, updateUser } from './people'
import { receiveMessage } from './receiveMessage'
import {
  CHAT_CHANNEL_JOINED,
  EXPECT_CHAT_CHANNELS,
  GET_NEW_TOKEN,
  LOGIN_FAILURE,
  LOGIN_SUCCESS,
  RENEW_FAILURE,
  RENEW_SUCCESS,
  SET_ONLINE_STATUS,
  UPDATE_TYPING_STATUS,
} from './types'

const logger = getLogger('app.actions.messaging')

/** Starts updating the store with events from the chat. */
export const initialize = (): AsyncAction => async context => {
  // `Object.keys` is typed as `string[]`. The cast holds because the table is a literal that may
  // only have event names as keys.
  for (const event of Object.keys(handlers) as (keyof typeof handlers)[]) follow(event, context)
}

/**
 * Ties the value that a handler gets to its event. The keys are optional, so the table can leave
 * events out.
 */
type Handlers = {
  [E in keyof ChatEvents]?: (context: ActionContext, value: ChatEvents[E]) => unknown
}

/**
 * `satisfies` checks the table but keeps its exact keys in the type, so `keyof typeof handlers`
 * names just the events handled here.
 */
const handlers = {
  tokenWillExpire: ({ dispatch }) => dispatch({ type: GET_NEW_TOKEN }),
  loginSuccess({ dispatch, getState }) {
    // Messages may have been missed since the previous chat login. The chat reports the driver's
    // channels next. Loading those that it doesn't report shows that they are gone.
    const channelSids = getState().messages.chatChannels.map(getSid)
    // Goes before `LOGIN_SUCCESS`, so whatever reacts to the login comes after the channels to
    // expect have been announced.
    dispatch({ type: EXPECT_CHAT_CHANNELS, channelSids })
    dispatch({ type: LOGIN_SUCCESS })
  },
  loginFailure({ dispatch }) {
    dispatch({ type: SET_ONLINE_STATUS, isOnline: false, connectionState: 'disconnected' })
    dispatch({ type: LOGIN_FAILURE })
  },
  tokenUpdateSuccess: ({ dispatch }) => dispatch({ type: RENEW_SUCCESS }),
  tokenUpdateFailure: ({ dispatch }) => dispatch({ type: RENEW_FAILURE }),
  connectionStateChanged({ chat, dispatch }) {
    // Read from the chat instead of the event's value, so the store gets the state at the time of
    // handling.
    const { isOnline, connectionState } = chat
    dispatch({ type: SET_ONLINE_STATUS, isOnline, connectionState })
  },

  userSubscribed({ dispatch }, { identity, attributes }) {
    // Without an `avatar_id` nothing is dispatched, whereas `updateUser` passes on a missing one,
    // too.
    if (attributes?.avatar_id) return dispatch(updateChatUserAvatar(identity, attributes.avatar_id))
  },
  userUpdated: ({ dispatch }, update) => dispatch(updateUser(update)),

  channelInvited: ({ chat }, channel) => chat.joinChannel(channel),
  channelJoined({ dispatch }, { sid }) {
    dispatch({ type: CHAT_CHANNEL_JOINED, channelSid: sid })
    // Returning the promise lets `follow` wait for it and log its rejection.
    return dispatch(expectChannel(sid))
  },
  channelLeft: ({ dispatch }, { sid }) => dispatch(removeChannel(sid)),
  channelRemoved: ({ dispatch }, { sid }) => dispatch(removeChannel(sid)),
  channelUpdated: ({ dispatch }, update) => dispatch(followChannel(update)),
  memberJoined: ({ dispatch }, member) => dispatch(addMember(member)),
  memberLeft: ({ dispatch }, member) => dispatch(removeMember(member)),
  memberUpdated: ({ dispatch }, update) => dispatch(updateMember(update)),

  messageAdded: ({ dispatch }, message) => dispatch(receiveMessage(message)),
  typingStarted: (context, member) => setTyping(context, member, true),
  typingEnded: (context, member) => setTyping(context, member, false),
} satisfies Handlers

/** Handles an event from the chat. If that fails, only this event is lost. */
function follow<E extends keyof ChatEvents>(event: E, context: ActionContext) {
  // Widening the table to `Handlers` lets the generic `E` select a handler that accepts this
  // event's value. The `!` holds because `initialize` only passes keys of the table.
  const handle = (handlers as Handlers)[event]!
  listen(context.chat, event, async value => {
    try {
      // Without `await`, the rejection of an asynchronous handler would bypass the catch.
      await handle(context, value)
    } catch (error) {
      logger.error(`Error while forwarding chat service event ${event}: ${describeError(error)}`)
    }
  })
}

const setTyping = ({ dispatch }: ActionContext, member: TwilioMember, isTyping: boolean) =>
  dispatch({
    type: UPDATE_TYPING_STATUS,
    memberIdentity: member.identity,
    channelSid: member.channel.sid,
    isTyping,
  })

const followChannel = ({ channel, updateReasons }: ChatEvents['channelUpdated']) =>
  updateChannel(channel.sid, ({ chatChannel, lastConsumedMessageIndex }) => {
    // The whole channel is converted, but only fields named in `updateReasons` are taken over.
    // With `['friendlyName']`, `changes` holds just that name, and the stored channel keeps its
    // other values.
    const news = ChatChannel.fromTwilio(channel)
    const names = ['uniqueName', 'friendlyName', 'attributes'] as const
    const changes = pick(
      news,
      names.filter(name => updateReasons.includes(name)),
    )
    // The driver's read position belongs to the entry, not to `chatChannel`. A missing index is
    // stored as null, but only if the position is among the reasons; otherwise the entry keeps its
    // own.
    const isRead = updateReasons.includes('lastConsumedMessageIndex')
    return {
      chatChannel: chatChannel.clone(changes),
      lastConsumedMessageIndex: isRead
        ? (channel.lastConsumedMessageIndex ?? null)
        : lastConsumedMessageIndex,
    }
  })
