/*
 * Builds the title of a chat from its members, leaving out the driver. One or two others each get
 * an avatar, name and role, while a larger group is summed up in a single entry. With nobody left,
 * a plain text says so.
 */
import type { ChannelEntry } from 'app/models/messaging/ChannelEntry'
import { useMainViewDimensions } from 'app/ui/hooks/dimensions'
import { useAppSelector } from 'app/ui/hooks/store'
import { bold, Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { ChatAvatar } from './ChatAvatar'
import { getPersonName, getRoleLabel } from './people'

/** Shows the names of the people in the chat. The names of people who are online are white. */
export function RoomTitle({ members = [] }: { members?: ChannelEntry['channelMembers'] }) {
  const ownIdentity = useAppSelector(state => state.user?.remoteId)
  const { width } = useMainViewDimensions()
  const others = members.filter(({ identity }) => identity !== ownIdentity)
  // Also covers a channel that wasn't found, because missing members default to an empty list.
  if (others.length === 0) return <Text style={styles.name}>No Other Participants</Text>
  // Two people share the space between the buttons equally, no matter whose name is longer.
  const maxWidth = others.length === 2 ? (width - besideTitle) / 2 : undefined
  // With a width of 516 and a scale of 1, two people get at most (516 - 116) / 2 = 200 each. A
  // single person has no such limit. The summary of a group counts as online as soon as one of the
  // others is.
  return (
    <View role="heading" style={styles.title}>
      {others.length > 2 ? (
        <Participant
          avatar={<ChatAvatar initials="3+" />}
          isOnline={others.some(each => each.online)}
          name="Participants"
        />
      ) : (
        others.map(member => (
          <Participant
            key={member.identity}
            avatar={<ChatAvatar person={member} />}
            isOnline={member.online}
            name={getPersonName(member)}
            role={getRoleLabel(member.role)}
            maxWidth={maxWidth}
          />
        ))
      )}
    </View>
  )
}

interface ParticipantProps {
  avatar: ReactNode
  /**
   * Null is drawn like offline.
   */
  isOnline: boolean | null
  name: string
  /**
   * Left out for the summary of a group, which then has no second line.
   */
  role?: string
  /**
   * Setting this also makes the name smaller, since it means that two names share the bar.
   */
  maxWidth?: number
}

function Participant({ avatar, isOnline, name, role, maxWidth }: ParticipantProps) {
  const color = { color: isOnline ? Colors.whiteColor : Colors.offWhiteColor }
  return (
    <View style={[styles.participant, { maxWidth }]}>
      {avatar}
      <View style={styles.texts}>
        <Text
          numberOfLines={1}
          maxFontSizeMultiplier={largestText}
          style={[styles.name, color, maxWidth !== undefined && styles.small]}
        >
          {name}
        </Text>
        {role && (
          <Text numberOfLines={1} maxFontSizeMultiplier={largestText} style={[styles.role, color]}>
            {role}
          </Text>
        )}
      </View>
    </View>
  )
}

const besideTitle = 116 * scaleFactor
/** The largest text scale. The bar has to fit two names. */
const largestText = 1.2
const { smallText } = Scaling.fontSizes

/**
 * Each level from the title down to the texts may shrink. Without that, a long name would push
 * past its space and not be cut off on its single line.
 */
const styles = StyleSheet.create({
  title: { flexDirection: 'row', flexShrink: 1, gap: 8 * scaleFactor },
  participant: { flexDirection: 'row', alignItems: 'center', flexShrink: 1, gap: 8 * scaleFactor },
  texts: { flexShrink: 1 },
  name: bold('normalText'),
  small: { fontSize: smallText },
  role: { ...CommonStyles.openSansFont, fontSize: smallText },
})
