/*
 * Ties the two messaging screens into one stack and maps their callbacks to navigation actions.
 * Both can lead to the dashboard, while going back from a room pops it off the stack.
 */
import { goto, showMainMenu } from 'app/actions/ui/appNavigation'
import { pop, push } from 'app/actions/ui/messagingNavigation'
import type { MessagingRoutes } from 'app/actions/ui/routes'
import { connectScreen, type Screens } from 'app/ui/navigation/connectScreen'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'
import { ChatHistory } from './ChatHistory'
import { ChatRoom } from './ChatRoom'

const gotoDashboard = () => goto('Dashboard')

const screens: Screens<MessagingRoutes> = {
  ChatHistory: connectScreen(() => ChatHistory, {
    onClose: gotoDashboard,
    onShowMenu: showMainMenu,
    // The sid travels as a route parameter, and the room finds its channel by it.
    onChat: channelSid => push('ChatRoom', { channelSid }),
  }),
  ChatRoom: connectScreen(() => ChatRoom, {
    onBack: pop,
    onGotoDashboard: gotoDashboard,
  }),
}

export function MessagingNavigator() {
  return <StackNavigator navName="messaging" screens={screens} />
}
