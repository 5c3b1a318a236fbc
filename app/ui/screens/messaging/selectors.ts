import { checkUnreadMessagesForChannel } from 'app/reducers/messages'
import type { State } from 'app/types'

export const findChannel = ({ messages }: State, channelSid: string) =>
  messages.chatChannels.find(({ chatChannel }) => chatChannel.twilioSid === channelSid)

/** The carrier's time zone. */
export const getChatZone = ({ dailyLogs, carrier }: State) =>
  dailyLogs.today?.timezone ?? carrier?.timezone ?? 'UTC'

/** How many messages the driver sees now for the first time, as far as the office can be told. */
export function countNewlySeen(state: State, channelSid: string) {
  const entry = findChannel(state, channelSid)
  const canTell = state.app.state === 'active' && state.messages.isOnline
  return entry && canTell ? checkUnreadMessagesForChannel(entry, state.user) : 0
}
