/*
 * Holds fixed values for messaging: the page size, the choices for announcing messages and for the
 * speech language, and what each chat role may do. `getPermissions` takes the name of a role and
 * looks up its permissions in a map that is private to this module.
 */
import { nameTable } from 'app/core/nameTable'
import type { Option } from '../profile/ProfileOptions'

/** How many messages of a channel are loaded at a time. */
export const messagePageSize = 30

/** How the app announces a new message to the driver. */
export const MessagingTtsOptions = nameTable('OFF', 'SPEECH', 'CHIME')

export const TtsLanguageOptions: readonly Option[] = [
  { value: 'en-US', label: 'English (United States)' },
  { value: 'en-GB', label: 'English (United Kingdom)' },
  { value: 'es-ES', label: 'Spanish (Spain)' },
  { value: 'fr-FR', label: 'French (France)' },
  { value: 'de-DE', label: 'German (Germany)' },
  { value: 'it-IT', label: 'Italian (Italy)' },
]

/** The permissions of a user at the chat provider. */
export const ChatUserPermissions = {
  AddMember: 'addMember',
  CreateChannel: 'createChannel',
  DeleteAnyMessage: 'deleteAnyMessage',
  DestroyChannel: 'destroyChannel',
  EditAnyMessage: 'editAnyMessage',
  EditAnyMessageAttributes: 'editAnyMessageAttributes',
  EditAnyUserInfo: 'editAnyUserInfo',
  EditChannelAttributes: 'editChannelAttributes',
  EditChannelName: 'editChannelName',
  InviteMember: 'inviteMember',
  JoinChannel: 'joinChannel',
  RemoveMember: 'removeMember',
  EditOwnUserInfo: 'editOwnUserInfo',
  LeaveChannel: 'leaveChannel',
  SendMediaMessage: 'sendMediaMessage',
  SendMessage: 'sendMessage',
  DeleteOwnMessage: 'deleteOwnMessage',
  EditOwnMessage: 'editOwnMessage',
  EditOwnMessageAttributes: 'editOwnMessageAttributes',
} as const

export const ChatUserRoles = {
  ...nameTable('SERVICE_ADMIN', 'SERVICE_USER', 'CHANNEL_ADMIN', 'CHANNEL_MEMBER'),
  // Returns a new array on each call, so a caller that changes it doesn't change the role's entry
  // in the map. A null or unknown role gets an empty array.
  getPermissions: (role: string | null): string[] => [...(permissionsByRole.get(role) ?? [])],
}

/**
 * These strings have to match the values of `ChatUserPermissions`, but their type is only
 * `string[]`, so the compiler won't notice a misspelled one. Roles don't build on each other:
 * `SERVICE_ADMIN` has no `sendMessage`, which both channel roles list. The map is declared after
 * `ChatUserRoles`, so `getPermissions` works only once this line has run.
 */
const permissionsByRole = new Map<string | null, string[]>([
  [
    'SERVICE_ADMIN',
    [
      'addMember',
      'createChannel',
      'deleteAnyMessage',
      'destroyChannel',
      'editAnyMessage',
      'editAnyMessageAttributes',
      'editAnyUserInfo',
      'editChannelAttributes',
      'editChannelName',
      'inviteMember',
      'joinChannel',
      'removeMember',
    ],
  ],
  ['SERVICE_USER', ['createChannel', 'editOwnUserInfo', 'joinChannel']],
  [
    'CHANNEL_ADMIN',
    [
      'addMember',
      'deleteAnyMessage',
      'destroyChannel',
      'editAnyMessage',
      'editAnyMessageAttributes',
      'editChannelAttributes',
      'editChannelName',
      'inviteMember',
      'leaveChannel',
      'removeMember',
      'sendMediaMessage',
      'sendMessage',
    ],
  ],
  [
    'CHANNEL_MEMBER',
    [
      'deleteOwnMessage',
      'editOwnMessage',
      'editOwnMessageAttributes',
      'leaveChannel',
      'sendMediaMessage',
      'sendMessage',
    ],
  ],
])
