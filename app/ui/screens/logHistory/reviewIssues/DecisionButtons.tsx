/*
 * Offers round reject and accept buttons for an issue and marks the one that matches its current
 * status. The parent owns the status: a press only reports the choice through onDecide, and the
 * new look appears when the parent passes the status back.
 */
import { LogIssueStatus } from 'app/models/log/dailyLogConstants'
import type { LogIssue } from 'app/reducers/wizard/reviewLog'
import { FontAwesomeIcon, type FontAwesomeName } from 'app/ui/components/GlyphIcons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

type Status = LogIssue['status']

interface DecisionButtonsProps {
  status: Status
  /**
   * If false, the accept button is left out and only rejecting remains possible.
   */
  canAccept: boolean
  onDecide: (status: Status) => void
}

export function DecisionButtons({ status, canAccept, onDecide }: DecisionButtonsProps) {
  // Filtering keeps the order of choices, so reject stays before accept.
  const offered = choices.filter(({ choice }) => canAccept || choice !== LogIssueStatus.Accepted)
  return (
    <View style={styles.row}>
      {offered.map(({ choice, text, icon, color, darkColor }) => {
        // A status that equals neither choice leaves both buttons unmarked. The marked button
        // stays active, so pressing it reports the same status again.
        const isChosen = choice === status
        // The chosen button turns white, which calls for the darker shade. The other one keeps the
        // brighter colour on its darker background.
        const shownColor = isChosen ? darkColor : color
        return (
          <TouchableOpacity
            key={choice}
            {...describePressed(isChosen)}
            onPress={() => onDecide(choice)}
            style={[styles.button, isChosen && styles.chosen]}
          >
            <FontAwesomeIcon name={icon} size={Math.round(30 * scaleFactor)} color={shownColor} />
            <Text allowFontScaling={false} style={[styles.text, { color: shownColor }]}>
              {text}
            </Text>
          </TouchableOpacity>
        )
      })}
    </View>
  )
}

/** Describes a toggle button to screen readers, both in browsers and on phones. */
const describePressed = (isPressed: boolean) => ({
  'aria-pressed': isPressed,
  accessibilityState: { selected: isPressed },
})

interface Choice {
  choice: Status
  text: string
  icon: FontAwesomeName
  color: string
  /** Readable on the white background of the chosen button, even in sunlight. */
  darkColor: string
}

/**
 * The component reads this only when it renders, after the module has loaded, so it may stand
 * below its use.
 */
const choices: readonly Choice[] = [
  {
    choice: LogIssueStatus.Rejected,
    text: 'REJECT',
    icon: 'times',
    color: Colors.redColor,
    darkColor: '#B32A1B',
  },
  {
    choice: LogIssueStatus.Accepted,
    text: 'ACCEPT',
    icon: 'check',
    color: Colors.greenColor,
    darkColor: '#13713C',
  },
]

/**
 * Half of this is the corner radius, which makes the button a circle: 76 wide with a radius of 38,
 * before scaling. The size is fixed, so the label turns font scaling off to stay inside.
 */
const diameter = 76 * scaleFactor

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'center', gap: 48 * scaleFactor },
  button: {
    width: diameter,
    height: diameter,
    borderRadius: diameter / 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.dividerColor,
  },
  chosen: { backgroundColor: Colors.whiteColor },
  text: { ...CommonStyles.sansBold, fontSize: Scaling.fontSizes.smallText },
})
