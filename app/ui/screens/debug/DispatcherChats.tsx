/*
 * Lists the channels of the built-in back end and opens the one that is pressed. useOffice
 * supplies the channels, the dispatcher's quiet setting and the office that changes it. If it
 * gives no desk, a hint takes the place of the whole list. Opening a chat is left to the parent,
 * which gets just the channel's sid.
 */
import type { ChannelEntry } from 'app/models/messaging/ChannelEntry'
import { getSid } from 'app/models/messaging/channelEntries'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { Switch } from 'app/ui/forms/Switch'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { bold, Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { DebugScreen } from './DebugScreen'
import { useOffice } from './useOffice'

interface DispatcherChatsProps {
  onBack: () => unknown
  /**
   * Takes the sid and not the entry, so that the opened screen can look up the current entry
   * itself and keep following its changes.
   */
  onChat: (channelSid: string) => unknown
}

/** Shows the drivers' chats as the dispatcher sees them. */
export function DispatcherChats({ onBack, onChat }: DispatcherChatsProps) {
  // The desk stores whether the dispatcher is quiet, while the switch asks whether she answers, so
  // the value is inverted both ways. Switching on sends is_quiet: false, and isDispatcherQuiet
  // false then draws the switch as on. Dropping just one of the two inversions would make the
  // switch jump back.
  const desk = useOffice()
  return (
    <DebugScreen title="Dispatcher" onBack={onBack}>
      {desk ? (
        <>
          <Text style={screenStyles.hint}>
            Here you are Ruth Calloway, the dispatcher. What you write arrives on the drivers'
            phones.
          </Text>
          <View style={styles.line}>
            <Text style={[screenStyles.text, styles.grow]}>Ruth answers by herself</Text>
            <Switch
              aria-label="Ruth answers by herself"
              value={!desk.isDispatcherQuiet}
              onValueChange={isOn => desk.office.setDispatcher({ is_quiet: !isOn })}
            />
          </View>
          {desk.channels.map(entry => (
            <ChannelButton
              key={getSid(entry)}
              entry={entry}
              onPress={() => onChat(getSid(entry))}
            />
          ))}
        </>
      ) : (
        <Text style={screenStyles.hint}>
          Only the back-end inside the application can be reached from here.
        </Text>
      )}
    </DebugScreen>
  )
}

interface ChannelButtonProps {
  entry: ChannelEntry
  onPress: () => unknown
}

function ChannelButton({ entry, onPress }: ChannelButtonProps) {
  // The preview is the text of the item at index 0, so it depends on the order in which the entry
  // keeps its messages. An empty list gives undefined, and "No messages yet" is shown. The NEW
  // badge follows receivedNewMessages and not the preview.
  const { chatChannel, channelMessages, receivedNewMessages } = entry
  return (
    <TouchableOpacity onPress={onPress} style={styles.channel}>
      <View style={styles.grow}>
        <Text numberOfLines={1} style={[screenStyles.text, CommonStyles.sansBold]}>
          {chatChannel.friendlyName}
        </Text>
        <Text numberOfLines={1} style={screenStyles.hint}>
          {channelMessages.at(0)?.text ?? 'No messages yet'}
        </Text>
      </View>
      {receivedNewMessages && <Text style={styles.badge}>NEW</Text>}
    </TouchableOpacity>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', alignSelf: 'stretch' },
  grow: { flex: 1 },
  channel: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'stretch',
    gap: 10 * scaleFactor,
    minHeight: 60 * scaleFactor,
    padding: 10 * scaleFactor,
    borderRadius: 3 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
  },
  badge: bold('smallText', Colors.goldColor),
})
