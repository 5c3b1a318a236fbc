/*
 * Shows the driver's channel list, or a status view while the store holds no channels. Both views
 * read the same messaging state: the channel entries fill the rows, and the connection state picks
 * the text for an empty list. Pressing a row hands the channel's sid to the caller, which does the
 * navigating. The empty view can also restart the messaging session, by logging out and then in
 * again.
 */
import { login, logout } from 'app/actions/messaging'
import { getLogger } from 'app/core/logging'
import { getSid } from 'app/models/messaging/channelEntries'
import { hasUnreadMessages } from 'app/reducers/messages'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { cancelButton, menuButton } from 'app/ui/components/headerButtons'
import { RefreshableList } from 'app/ui/components/RefreshableList'
import { Screen } from 'app/ui/components/Screen'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { useLeaveWithoutMessaging } from 'app/ui/screens/shared/useLeaveWithoutMessaging'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { ChannelRow } from './ChannelRow'

const logger = getLogger('app.ui.screens.messaging.ChatHistory')

interface ChatHistoryProps {
  fromMenu?: boolean
  onClose: () => unknown
  onShowMenu: () => unknown
  onChat: (channelSid: string) => unknown
}

/** Lists the driver's channels, each with its newest message. */
export function ChatHistory({ fromMenu = true, onClose, onShowMenu, onChat }: ChatHistoryProps) {
  const channels = useAppSelector(state => state.messages.chatChannels)
  const hasNews = useAppSelector(hasUnreadMessages)
  useLeaveWithoutMessaging(onClose)
  // Opened from the menu, the screen offers the menu button, which is also told whether there are
  // unread messages. Otherwise it offers a cancel button whose text is replaced, so the text has
  // to come after the spread.
  const left = fromMenu
    ? menuButton(onShowMenu, hasNews)
    : { ...cancelButton(onClose), text: 'CLOSE' }
  return (
    <Screen header={{ left, title: 'MESSAGES' }}>
      {channels.length === 0 ? (
        <NoChannels />
      ) : (
        <ScrollView contentContainerStyle={screenStyles.list}>
          {channels.map(entry => (
            <ChannelRow key={getSid(entry)} entry={entry} onPress={onChat} />
          ))}
        </ScrollView>
      )}
    </Screen>
  )
}

/**
 * Connection states for which pulling down isn't offered. A state without an entry yields
 * undefined, and NoChannels then shows the pull-down list with the offline text. The "connected"
 * text fits only because this map is read when the channel list is empty.
 */
const statusTexts = new Map<string | null, string>([
  ['disabled', 'Messaging has been disabled by the carrier.'],
  ['connecting', 'Connecting to messaging service...'],
  ['connected', "You don't have any chat rooms set up for you."],
])
const offlineText = 'You are not connected to the messaging service. Pull down to try again.'

/** Shows why there are no channels. If it may help, the driver can make the phone reconnect. */
function NoChannels() {
  const dispatch = useAppDispatch()
  const statusText = useAppSelector(state => statusTexts.get(state.messages.connectionState))
  // Kept here and not in the list, since the list gives way to a status text if the state becomes
  // "connecting" during a refresh.
  const [isRefreshing, setRefreshing] = useState(false)
  const { prompt, attempt } = useNotice()

  // Logs out before logging in, one after the other, so that the login starts from a closed
  // session. The spinner stops only after the attempt has settled.
  const refresh = async () => {
    logger.debug('Resetting chat service...')
    setRefreshing(true)
    await attempt(async () => {
      await dispatch(logout())
      await dispatch(login())
    })
    setRefreshing(false)
  }
  // The prompt stands outside the choice between the two views, so a notice stays mounted when the
  // connection state swaps them.
  return (
    <>
      {statusText ? (
        <View style={[screenStyles.column, styles.status]}>
          {icon}
          <Text role="status" style={screenStyles.centeredText}>
            {statusText}
          </Text>
        </View>
      ) : (
        <RefreshableList
          data={[]}
          renderItem={null}
          refreshing={isRefreshing}
          refreshingText="Refreshing..."
          onRefresh={refresh}
          emptyIcon={icon}
          emptyText={offlineText}
          contentContainerStyle={screenStyles.column}
        />
      )}
      {prompt}
    </>
  )
}

const icon = <FontAwesomeIcon name="list-ul" size={48 * scaleFactor} color={Colors.offWhiteColor} />

const styles = StyleSheet.create({ status: { alignItems: 'center' } })
