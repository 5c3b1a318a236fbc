/*
 * Draws the rows of a conversation from values that were worked out beforehand, so nothing here
 * reads the store. A message row may start with a day separator, followed by either centred system
 * text or a bubble beside its author. The typing row uses the same author layout as a message from
 * someone else, with dots in place of the bubble. Message rows are memoized and re-render only
 * when one of their props changes.
 */
import { bold, Colors, CommonStyles, plain, scaleFactor } from 'app/ui/theme'
import { memo, type ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { ChatAvatar } from './ChatAvatar'
import { ChatBubble } from './ChatBubble'
import { isSystemMessage, type ShownMessage } from './describeMessage'
import { getPersonName, getRoleLabel, type Person } from './people'

/** Shows one row of a conversation. The driver's own messages are on the right. */
export const ChatMessage = memo(function ChatMessage({
  message,
  author,
  isOwn,
  day,
  isContinued,
  seenBy,
}: ShownMessage) {
  // A continued row overrides the top padding of 24 with 10, which moves it closer to the row
  // above. A system message shows neither author nor bubble, even if an author was passed.
  return (
    <View style={[styles.row, isContinued && styles.continued]}>
      {day && <DaySeparator day={day} />}
      {isSystemMessage(message) ? (
        <Text style={styles.system}>{message.text}</Text>
      ) : (
        <Side person={author} isOwn={isOwn}>
          <ChatBubble message={message} isOwn={isOwn} seenBy={seenBy} />
        </Side>
      )}
    </View>
  )
})

/** Shows that a person is typing. */
export const TypingRow = ({ person }: { person: Person }) => (
  <View role="status" aria-label={`${getPersonName(person)} is typing`} style={styles.row}>
    <Side person={person} isOwn={false}>
      <View style={styles.dots}>
        <View style={[styles.dot, styles.firstDot]} />
        <View style={styles.dot} />
        <View style={styles.dot} />
      </View>
    </Side>
  </View>
)

interface SideProps {
  /**
   * Undefined if the author isn't known. Dashes then stand in for the name, and the role label is
   * the one for null.
   */
  person: Person | undefined
  /**
   * Picks the side of the row. The driver's own side shows the avatar but no name or role.
   */
  isOwn: boolean
  children: ReactNode
}

/** Shows a person above the content that belongs to them. */
const Side = ({ person, isOwn, children }: SideProps) => (
  <View style={isOwn ? styles.right : styles.left}>
    <View style={styles.author}>
      <ChatAvatar person={person} />
      {!isOwn && (
        <Text style={styles.name}>
          {person ? getPersonName(person) : '--- ---'}
          <Text style={styles.role}> ({getRoleLabel(person?.role ?? null)})</Text>
        </Text>
      )}
    </View>
    <View style={isOwn ? styles.rightContent : styles.leftContent}>{children}</View>
  </View>
)

/**
 * The two lines share the width that the date leaves, which keeps the date in the middle.
 */
const DaySeparator = ({ day }: { day: string }) => (
  <View style={styles.day}>
    <View style={styles.line} />
    <Text style={styles.date}>{day}</Text>
    <View style={styles.line} />
  </View>
)

/**
 * Shared by people, system texts and day separators, so that their edges line up.
 */
const indent = 14 * scaleFactor
/**
 * What both sides have in common. Only the alignment differs between them.
 */
const side = { gap: 4 * scaleFactor, paddingHorizontal: indent }

/**
 * In the style arrays above, later entries win. That is why `continued` can replace the padding of
 * `row`, and `firstDot` the size and colour of `dot`. Each dot's radius is half its width, so a
 * change of one needs a change of the other to keep it round.
 */
const styles = StyleSheet.create({
  row: { paddingTop: 24 * scaleFactor },
  continued: { paddingTop: 10 * scaleFactor },
  left: { ...side, alignItems: 'flex-start' },
  right: { ...side, alignItems: 'flex-end' },
  // Leave the other side empty, so that the driver can distinguish the two at a glance.
  leftContent: { maxWidth: '100%', paddingRight: 60 * scaleFactor },
  rightContent: { maxWidth: '100%', paddingLeft: 60 * scaleFactor },
  author: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8 * scaleFactor,
    maxWidth: '100%',
  },
  name: { ...bold('smallText'), flexShrink: 1 },
  role: CommonStyles.openSansFont,
  system: {
    ...plain('normalText', Colors.offWhiteColor),
    textAlign: 'center',
    paddingHorizontal: indent,
  },
  day: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10 * scaleFactor,
    paddingHorizontal: indent,
    paddingBottom: 14 * scaleFactor,
  },
  line: { flex: 1, height: 1, backgroundColor: Colors.offWhiteSemiTransColor },
  date: bold('smallText', Colors.offWhiteColor),
  dots: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6 * scaleFactor,
    paddingTop: 8 * scaleFactor,
    paddingLeft: 8 * scaleFactor,
  },
  dot: {
    width: 4 * scaleFactor,
    height: 4 * scaleFactor,
    borderRadius: 2 * scaleFactor,
    backgroundColor: Colors.offWhiteColor,
  },
  firstDot: {
    width: 8 * scaleFactor,
    height: 8 * scaleFactor,
    borderRadius: 4 * scaleFactor,
    backgroundColor: Colors.whiteColor,
  },
})
