/*
 * Lets a developer take the dispatcher's side of one channel. The office from useOffice carries
 * out the changes, and the channel entry from the same hook supplies what is drawn, so the members
 * bar, the conversation and the composer share one entry. The parts don't pass results to each
 * other: they call the office with the channel's sid and show the change once a new entry arrives.
 * Failures are shown through each part's own notice prompt.
 */
import type { ChannelEntry } from 'app/models/messaging/ChannelEntry'
import { findEntry, getSid } from 'app/models/messaging/channelEntries'
import { AboveKeyboard } from 'app/ui/components/AboveKeyboard'
import { useActionSheet } from 'app/ui/components/ActionSheet'
import { describeFailure } from 'app/ui/components/describeFailure'
import { backButton } from 'app/ui/components/headerButtons'
import { ScreenFrame } from 'app/ui/components/Screen'
import { TextButton } from 'app/ui/components/TextButton'
import { useNotice } from 'app/ui/components/useNotice'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { ChatInputToolbar } from 'app/ui/screens/messaging/ChatInputToolbar'
import { Conversation } from 'app/ui/screens/messaging/Conversation'
import { getPersonName } from 'app/ui/screens/messaging/people'
import { linkButton, screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { DISPATCHER } from 'simulation/backend/chat/people'
import { useOffice } from './useOffice'

type Office = BackendServer['office']

interface DispatcherChatProps {
  channelSid: string
  onBack: () => unknown
}

/** Shows a channel as the dispatcher sees it. */
export function DispatcherChat({ channelSid, onBack }: DispatcherChatProps) {
  const desk = useOffice()
  // Without a desk, or when no channel has this sid, entry is falsy. The screen then shows only
  // its header, with an empty title, and the back button still works.
  const entry = desk && findEntry(desk.channels, channelSid)
  return (
    <ScreenFrame
      header={{ left: backButton(onBack), title: entry?.chatChannel.friendlyName ?? '' }}
    >
      {desk && entry && (
        <AboveKeyboard>
          <Members entry={entry} office={desk.office} />
          <Conversation entry={entry} reader={DISPATCHER} />
          <Composer entry={entry} office={desk.office} />
        </AboveKeyboard>
      )}
    </ScreenFrame>
  )
}

/**
 * Both parts need the entry for display and the office for changes.
 */
interface PartProps {
  entry: ChannelEntry
  office: Office
}

/** Shows the drivers in the channel, and lets the dispatcher add and remove them. */
function Members({ entry, office }: PartProps) {
  const showActionSheet = useActionSheet()
  const { prompt, attempt } = useNotice()
  const channel = getSid(entry)
  // The dispatcher can be among the channel's members too. Leaving it out keeps it from being
  // listed as a driver and lets "No drivers" appear when it is alone.
  const drivers = entry.channelMembers.filter(({ identity }) => identity !== DISPATCHER)

  // Offers every account in one action sheet, worded by whether it is in the channel now, and then
  // makes the one change that was picked.
  const change = async () => {
    const choices = office.getAccounts().map(({ id, email, first_name, last_name }) => {
      const isMember = drivers.some(({ identity }) => identity === id)
      // Drops empty name parts before joining, so 'Ana' with no last name gives 'Ana' without a
      // trailing space. If both parts are empty, the join gives '' and the email is used instead.
      const name = [first_name, last_name].filter(Boolean).join(' ') || email
      return { email, isMember, text: `${isMember ? 'Remove' : 'Add'} ${name}` }
    })
    // Cancel goes last so that the other options keep the same indexes as choices.
    const options = [...choices.map(({ text }) => text), 'Cancel']
    // Cancel's index is one past the end of choices. With three accounts it is 3, choices[3] is
    // undefined, and the function returns without a change.
    const choice = choices[await showActionSheet({ options, cancelButtonIndex: choices.length })]
    if (!choice) return
    const input = { channel, driver_email: choice.email }
    // isMember was worked out when the sheet was built, so the call matches the word on the option
    // that was pressed.
    await (choice.isMember ? office.removeMember(input) : office.addMember(input))
  }
  return (
    <View style={styles.bar}>
      <Text style={[screenStyles.hint, styles.grow]}>
        {drivers.map((driver, index) => (
          <Text key={driver.identity} style={driver.online && styles.online}>
            {`${index ? ', ' : ''}${getPersonName(driver)}${driver.online ? ' (online)' : ''}`}
          </Text>
        ))}
        {drivers.length === 0 && 'No drivers'}
      </Text>
      <TextButton {...linkButton} minWidth={0} text="MEMBERS" onPress={() => attempt(change)} />
      {prompt}
    </View>
  )
}

/**
 * Combines the messaging toolbar with the dispatcher's extras. Each change of the text reports
 * typing, true for any text and false once the field is empty, without waiting for the reply.
 */
function Composer({ entry, office }: PartProps) {
  const channel = getSid(entry)
  // Undefined means that the field is closed and its button is shown. An empty string means that
  // the field is open but cleared, so the two must not be treated alike.
  const [attributes, setAttributes] = useState<string>()
  const { prompt, attempt, showNotice } = useNotice()

  const send = async (text: string) => {
    try {
      // Attributes that are closed or cleared are sent as an empty object. JSON.parse runs before
      // writeMessage is called, so malformed JSON ends in the catch block and nothing is sent.
      await office.writeMessage({ channel, text, attributes: JSON.parse(attributes || '{}') })
      // Closes the field only after a successful send. After a failure the typed attributes stay,
      // ready to be corrected.
      setAttributes(undefined)
    } catch (error) {
      showNotice({ text: describeFailure(error) })
      // Thrown again so that the toolbar, which called onSend, also learns of the failure and does
      // not take the message as sent.
      throw error
    }
  }
  return (
    <>
      <View style={styles.bar}>
        <View>
          {entry.receivedNewMessages && (
            <TextButton
              {...linkButton}
              minWidth={0}
              text="MARK AS READ"
              onPress={() => attempt(() => office.readMessages({ channel }))}
            />
          )}
        </View>
        {attributes === undefined ? (
          <TextButton
            {...linkButton}
            minWidth={0}
            text="ATTRIBUTES"
            onPress={() => setAttributes('{"format": "pre"}')}
          />
        ) : (
          <View style={styles.grow}>
            <TextInputWithIcon
              aria-label="Attributes"
              value={attributes}
              onChangeText={setAttributes}
            />
          </View>
        )}
      </View>
      <ChatInputToolbar
        onChangeText={text => void office.setTyping({ channel, is_typing: text !== '' })}
        onSend={send}
      />
      {prompt}
    </>
  )
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 14 * scaleFactor,
    paddingHorizontal: 14 * scaleFactor,
  },
  grow: { flex: 1 },
  online: { color: Colors.whiteColor },
})
