import { findEntry } from 'app/models/messaging/channelEntries'
import { checkUnreadMessagesForChannel } from 'app/reducers/messages'
import type { State } from 'app/types'

/** Returns the carrier's time zone. */
export const getChatZone = ({ dailyLogs, carrier }: State) =>
  dailyLogs.today?.timezone ?? carrier?.timezone ?? 'UTC'

/**
 * Returns how many messages the driver is seeing for the first time. The result is 0 if the phone
 * can't report that to the office now.
 */
export function countNewlySeen(state: State, channelSid: string) {
  const entry = findEntry(state.messages.chatChannels, channelSid)
  const canTell = state.app.state === 'active' && state.messages.isOnline
  return entry && canTell ? checkUnreadMessagesForChannel(entry, state.user) : 0
}
