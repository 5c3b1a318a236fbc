import { findEntry } from 'app/models/messaging/channelEntries'
import { checkUnreadMessagesForChannel } from 'app/reducers/messages'
import type { State } from 'app/types'

/** The carrier's time zone. */
export const getChatZone = ({ dailyLogs, carrier }: State) =>
  dailyLogs.today?.timezone ?? carrier?.timezone ?? 'UTC'

/** How many messages the driver sees now for the first time, as far as the office can be told. */
export function countNewlySeen(state: State, channelSid: string) {
  const entry = findEntry(state.messages.chatChannels, channelSid)
  const canTell = state.app.state === 'active' && state.messages.isOnline
  return entry && canTell ? checkUnreadMessagesForChannel(entry, state.user) : 0
}
