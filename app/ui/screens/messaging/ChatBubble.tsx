/*
 * Draws one chat message as a bubble that opens a menu on a long press or the Enter key. `isOwn`
 * decides on the colour, the layout of the bottom line and whether the delivery state appears
 * there. Preformatted text scrolls sideways and keeps its outer whitespace, while other text is
 * trimmed.
 */
import type { ChatMessage } from 'app/models/messaging/Messaging'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TouchableWithoutFeedback } from 'app/ui/components/Touchables'
import { Colors, CommonStyles, plain, Scaling, scaleFactor } from 'app/ui/theme'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { MessageAge } from './MessageAge'
import { useMessageMenu } from './useMessageMenu'

interface ChatBubbleProps {
  message: ChatMessage
  isOwn: boolean
  seenBy: string | null
}

/** Shows the text of a message, when it was written, and whether it was sent or seen. */
export function ChatBubble({ message, isOwn, seenBy }: ChatBubbleProps) {
  const openMenu = useMessageMenu(message)
  // Applies to own messages only, whichever of the two statuses ended the sending.
  const hasFailed = isOwn && (message.sendStatus === 'failed' || message.sendStatus === 'refused')
  return (
    <TouchableWithoutFeedback
      {...openByEnter(openMenu)}
      // The arrow keys lead here, so that the Tab key can skip a long conversation.
      role="article"
      tabIndex={-1}
      onLongPress={openMenu}
      style={[styles.bubble, isOwn && styles.own, hasFailed && styles.failed]}
    >
      {message.preformatted ? (
        <ScrollView horizontal>
          <Text style={styles.preformatted}>{message.text}</Text>
        </ScrollView>
      ) : (
        <Text style={styles.text}>{message.text?.trim()}</Text>
      )}
      <View style={[styles.bottom, isOwn && styles.ownBottom]}>
        <MessageAge message={message} style={styles.note} />
        {isOwn && <Ticks isSent={message.sentAt !== null} seenBy={seenBy} />}
      </View>
    </TouchableWithoutFeedback>
  )
}

/**
 * Being seen implies being sent, so `seenBy` takes precedence. An own message that is neither sent
 * nor seen yields false and shows nothing next to its age.
 */
function Ticks({ isSent, seenBy }: { isSent: boolean; seenBy: string | null }) {
  if (!seenBy) return isSent && <Text style={styles.note}>Sent</Text>
  return (
    <Text style={[styles.note, styles.seen]}>
      <FontAwesomeIcon name="check" size={smallerText10} color={Colors.whiteColor} />
      {` Seen by ${seenBy}`}
    </Text>
  )
}

/**
 * Gives keyboard users the same menu as a long press. Other keys have no effect here.
 */
const openByEnter = (open: () => unknown) => ({
  onKeyDown: (event: { key: string }) => event.key === 'Enter' && open(),
})

const { smallText, smallerText10 } = Scaling.fontSizes

/**
 * The bubble lists `failed` after `own`, and later styles win, so a failed message loses the usual
 * colour of own messages.
 */
const styles = StyleSheet.create({
  bubble: {
    maxWidth: '100%',
    minHeight: 20 * scaleFactor,
    gap: 4 * scaleFactor,
    paddingVertical: 8 * scaleFactor,
    paddingHorizontal: 10 * scaleFactor,
    borderRadius: 4 * scaleFactor,
    backgroundColor: '#2A2D35',
  },
  own: { backgroundColor: '#24508C' },
  failed: { backgroundColor: '#E98B85B0' },
  text: plain('normalText'),
  preformatted: { ...CommonStyles.robotoMono, color: Colors.whiteColor, fontSize: smallText },
  bottom: { flexDirection: 'row', justifyContent: 'flex-end', gap: 16 * scaleFactor },
  ownBottom: { justifyContent: 'space-between' },
  note: { ...plain('smallerText'), flexShrink: 0 },
  seen: { flexShrink: 1, textAlign: 'right' },
})
