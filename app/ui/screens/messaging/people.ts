import { getAbsoluteChatAvatarPath } from 'app/actions/messaging'
import { getAbsoluteAvatarPath } from 'app/actions/profile'
import type { ChatChannelMember, ChatMessageAuthor } from 'app/models/messaging/Messaging'
import { getFullName } from 'app/models/profile/User'
import type { State } from 'app/types'

/** A member of a chat, or the author of a message. */
export type Person = ChatChannelMember | ChatMessageAuthor

type Named = Pick<Person, 'firstName' | 'lastName'>

const roleLabels = new Map<string | null, string>([
  ['dispatcher', 'Dispatcher'],
  ['driver', 'Driver'],
  ['manager', 'Manager'],
])

export const getRoleLabel = (role: string | null) => roleLabels.get(role) ?? 'Unknown Role'

export const getPersonName = (person: Named) => getFullName(person) || 'Unknown User'

export const getInitials = (name: string) =>
  name
    .split(' ')
    .slice(0, 2)
    .map(word => [...word][0])
    .join('')
    .toUpperCase()

/** Returns the names of those who have seen a message, or their number if it's more than two. */
export function getRecipientsString(members: readonly Named[]): string | null {
  if (members.length > 2) return `${members.length} recipients`
  return members.map(getPersonName).join(', ') || null
}

/** Returns the path of a person's picture, or null if there is none. */
export function getMemberAvatar(
  { user, messages }: Pick<State, 'user' | 'messages'>,
  member: Person | undefined,
): string | null {
  if (!member) return null
  if (member.identity === user?.remoteId) {
    return user?.avatarPath ? getAbsoluteAvatarPath(user.avatarPath) : null
  }
  const avatar = messages.userAvatarPaths.find(
    ({ identity, avatarId }) => identity === member.identity && avatarId === member.avatarId,
  )
  return avatar ? getAbsoluteChatAvatarPath(avatar.avatarPath) : null
}
