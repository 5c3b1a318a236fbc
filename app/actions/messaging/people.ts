/*
 * Keeps the people in the channel entries in step with what the chat reports. A user can be in
 * several channels, so `updateUser` goes through all entries, while the member functions change
 * only the channel that the member belongs to. New lists are computed in callbacks of
 * `updateChannel` from the entry passed in, and people are matched by identity.
 */
import type { ChannelEntry } from 'app/models/messaging/ChannelEntry'
import { getSid } from 'app/models/messaging/channelEntries'
import { describePerson, type TwilioMember } from 'app/models/messaging/Messaging'
import type { ChatEvents } from 'app/services/chat/types'
import type { AsyncAction, FunctionAction } from 'app/types'
import { updateChatUserAvatar } from './avatars'
import { expectChannel, updateChannel } from './channels'

/** Updates the name, picture or presence of a chat user. */
export const updateUser =
  ({ user, updateReasons }: ChatEvents['userUpdated']): AsyncAction =>
  async ({ dispatch, getState }) => {
    const hasNewAttributes = updateReasons.includes('attributes')
    const person = hasNewAttributes ? describePerson(user) : {}
    // A missing `online` counts as false. Presence is applied to members only; authors get just
    // the data from `describePerson`.
    const presence = updateReasons.includes('online') ? { online: user.online === true } : {}
    for (const channelSid of getState().messages.chatChannels.map(getSid)) {
      const update = updateChannel(channelSid!, ({ channelMembers, authors }) => ({
        channelMembers: change(channelMembers, user, { ...person, ...presence }),
        authors: change(authors, user, person),
      }))
      // Not awaited, so no channel waits for the update of another.
      void dispatch(update)
    }
    if (hasNewAttributes) {
      await dispatch(updateChatUserAvatar(user.identity, user.attributes?.avatar_id))
    }
  }

export const addMember =
  (member: TwilioMember): AsyncAction =>
  async ({ chat, dispatch }) => {
    const channelSid = member.channel.sid
    const added = await chat.convertMember(member).catch(() => null)
    // The channel is loaded again until that works, and then has all members.
    if (!added) return dispatch(expectChannel(channelSid))
    // Taking out the member first means that a repeated join replaces the old item, at the end of
    // the list, instead of adding a second one.
    await dispatch(
      updateChannel(channelSid, entry => ({
        channelMembers: [...withoutMember(entry, member), added],
      })),
    )
  }

export const removeMember = (member: TwilioMember) =>
  updateChannel(member.channel.sid, entry => ({ channelMembers: withoutMember(entry, member) }))

/**
 * Updates how far a member has read, which is the only part of the member's own data that changes.
 */
export const updateMember =
  ({ member, updateReasons }: ChatEvents['memberUpdated']): FunctionAction<unknown> =>
  ({ dispatch }) => {
    const { lastConsumedMessageIndex } = member
    // `== null` also catches undefined, but lets index 0 through.
    if (!updateReasons.includes('lastConsumedMessageIndex') || lastConsumedMessageIndex == null) {
      return
    }
    return dispatch(
      updateChannel(member.channel.sid, entry => ({
        channelMembers: change(entry.channelMembers, member, { lastConsumedMessageIndex }),
      })),
    )
  }

/**
 * Returns a new list even if the member wasn't in it, unlike `change`.
 */
const withoutMember = ({ channelMembers }: ChannelEntry, { identity }: TwilioMember) =>
  channelMembers.filter(member => member.identity !== identity)

/** Returns the same list if nothing has changed. */
function change<T extends { identity: string | null; clone(changes: object): T }>(
  people: readonly T[],
  { identity }: { identity: string },
  changes: object,
): readonly T[] {
  const changed = people.map(person =>
    person.identity === identity ? person.clone(changes) : person,
  )
  // `map` always builds a new array, so the items are compared instead. If the identity isn't
  // found, or `clone` returns the same object, the old list is kept.
  return changed.some((person, i) => person !== people[i]) ? changed : people
}
