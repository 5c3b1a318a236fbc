/*
 * Draws the narrow column beside the map: a menu button, a pressable panel with the duty status
 * and the dials, a device button and, if wanted, a messaging button. The dials come from
 * `getDials`, so their number varies with the driver's rules, and `useColumnHeight` lets a caller
 * reserve the matching height. State is read through selectors, while presses go to the callbacks
 * in the props. `MovingContext` changes the look of the panel and the buttons while the truck
 * moves.
 */
import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { DeviceStatus } from 'app/models/vehicle/connectionStatus'
import { checkForUnreadMessages } from 'app/reducers/messages'
import type { State } from 'app/types'
import { CircularMeter } from 'app/ui/components/CircularMeter'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { ELDIcon, NavBarMenuIcon } from 'app/ui/components/Icons'
import { MovingContext, TouchableOpacity } from 'app/ui/components/Touchables'
import { useAppSelector } from 'app/ui/hooks/store'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { colorsByDutyStatus } from 'app/ui/log/DutyStatusButton'
import {
  bold,
  Colors,
  commonSizes,
  extrabold,
  Scaling,
  scaleFactor,
  scaleValue,
} from 'app/ui/theme'
import { type ReactNode, use } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { formatHours } from '../DutyCycleInfo'
import { getDutyStatus } from '../DutyStatusPanel'
import { getDials, type HosDial } from '../dialValues'

export const columnWidth = 64 * scaleFactor
/**
 * Also part of `messagingRoom`, so a change here alters the room that callers reserve for the
 * messaging button.
 */
const buttonSize = 44 * scaleFactor
const gap = 8 * scaleFactor
/**
 * Both the fixed height of a dial in the styles and the amount that `useColumnHeight` takes off
 * for a missing dial. `columnHeight` is a separate number and doesn't follow a change here.
 */
const dialRoom = 74 * scaleFactor

/** The height of the column with everything that it can contain. */
export const columnHeight = 506 * scaleFactor
/**
 * Break, driving, shift and cycle. Without a required break, or with unknown hours, `getDials`
 * returns just the last three.
 */
const maxDials = 4
/** The part of `columnHeight` that the messaging button takes up. */
export const messagingRoom = buttonSize + gap

/** Returns the height with the messaging button, but only the dials that this driver has. */
export function useColumnHeight() {
  const dials = useAppSelector(state => getDials(state.violations.hos).length)
  // With three dials, one is missing, so the result is 506 - 74 = 432, times `scaleFactor`.
  return columnHeight - (maxDials - dials) * dialRoom
}

interface HosColumnProps {
  /**
   * Controls the messaging button, but not the red dot on the menu button, which depends on
   * `countUnread`.
   */
  hasMessaging: boolean
  onShowMenu: () => unknown
  /**
   * Runs when the panel with the status and the dials is pressed.
   */
  onLog: () => unknown
  onDevice: () => unknown
  onMessaging: () => unknown
}

/** Shows the hours left next to the map, with buttons for the menu, the ELD and the messages. */
export function HosColumn({
  hasMessaging,
  onShowMenu,
  onLog,
  onDevice,
  onMessaging,
}: HosColumnProps) {
  const unread = useAppSelector(countUnread)
  const deviceStatus = useAppSelector(({ device, user }) =>
    user?.isELogging ? DeviceStatus.Unconfigured : DeviceStatus._fromState(device),
  )
  // Goes into the label for screen readers. On the screen, a check or a cross on the badge stands
  // for the status.
  const deviceText = useAppSelector(({ device }) =>
    DeviceStatus._toString(deviceStatus, device.connectedTo),
  )
  const isConnected = connectedStatuses.includes(deviceStatus)
  return (
    <View style={styles.column}>
      <RoundButton label="MENU" onPress={onShowMenu}>
        <NavBarMenuIcon tintColor={Colors.darkGrayColor} width={iconSize} height={iconSize} />
        {unread > 0 && <View style={styles.dot} />}
      </RoundButton>
      <HosPanel onPress={onLog} />
      <RoundButton label={`Device status: ${deviceText}`} onPress={onDevice}>
        <ELDIcon
          tintColor={Colors.darkGrayColor}
          width={24 * scaleFactor}
          height={24 * scaleFactor}
        />
        <Badge color={isConnected ? Colors.darkGreenColor : Colors.dutyStatusColors.onDuty}>
          <FontAwesomeIcon
            name={isConnected ? 'check' : 'times'}
            size={10 * scaleFactor}
            color={isConnected ? Colors.pureWhiteColor : Colors.blackColor}
          />
        </Badge>
      </RoundButton>
      {hasMessaging && (
        <RoundButton
          label={unread > 0 ? `Messages: ${unread} unread` : 'Messages'}
          onPress={onMessaging}
        >
          <FontAwesomeIcon name="commenting" size={iconSize} color={Colors.darkGrayColor} />
          {unread > 0 && (
            <Badge color={Colors.dutyStatusColors.onDuty}>
              <Text allowFontScaling={false} style={styles.count}>
                {unread >= 99 ? '99+' : unread}
              </Text>
            </Badge>
          )}
        </RoundButton>
      )}
    </View>
  )
}

const { Online, Syncing, UpdatePending } = DeviceStatus
/**
 * These statuses get the green badge with the check, so a device that is syncing or waits for an
 * update still counts as connected.
 */
const connectedStatuses: readonly DeviceStatus[] = [Online, Syncing, UpdatePending]

/**
 * Zero hides the dot and the badge, so neither shows if the carrier is unknown or has messaging
 * turned off.
 */
const countUnread = ({ carrier, messages, user }: State) =>
  carrier?.isMessagingEnabled ? checkForUnreadMessages(messages.chatChannels, user) : 0

/** Names that fit into two lines. */
const shortNames: Record<DutyStatus, string> = {
  driving: 'DRIVING',
  offDuty: 'OFF DUTY',
  sleeperBerth: 'SLEEPER BERTH',
  onDuty: 'ON DUTY',
  personalConveyance: 'PERSONAL CONVEYANCE',
  yardMove: 'YARD MOVE',
  '': '',
}

/** Statuses that fit on one line in large letters. */
const largeStatuses: readonly DutyStatus[] = ['driving', 'offDuty', 'onDuty']

/**
 * The whole panel is one button, and the dials in it have no press action of their own. The hint
 * disappears while the truck moves, but its room keeps a fixed height, so that the status and the
 * dials don't jump.
 */
function HosPanel({ onPress }: { onPress: PressAction }) {
  const status = useAppSelector(getDutyStatus)
  const hos = useAppSelector(state => state.violations.hos)
  // The spoken label needs one line, so the line break becomes a space. The visible text comes
  // from `shortNames`.
  const text = DutyStatus._toString(status).replace('\n', ' ')
  const isMoving = use(MovingContext)
  // Passed on to the dials as well, so that the bar behind the time blends into the panel.
  const ground = isMoving ? movingGround : Colors.pureWhiteColor
  return (
    <TouchableOpacity
      aria-label={`Duty status: ${text}, daily log`}
      onPress={onPress}
      style={[styles.panel, { backgroundColor: ground }]}
    >
      <View style={styles.hintRoom}>
        {!isMoving && (
          <Text allowFontScaling={false} style={styles.hint}>
            {'TAP TO\nCHANGE\nSTATUS'}
          </Text>
        )}
      </View>
      <View style={[styles.status, { backgroundColor: colorsByDutyStatus[status] }]}>
        <Text
          allowFontScaling={false}
          numberOfLines={2}
          style={[
            styles.statusText,
            status === 'personalConveyance' && styles.longStatus,
            largeStatuses.includes(status) && styles.largeStatus,
          ]}
        >
          {shortNames[status]}
        </Text>
      </View>
      {getDials(hos).map(dial => (
        <SmallDial key={dial.type} dial={dial} ground={ground} />
      ))}
    </TouchableOpacity>
  )
}

/** Shows the time on a bar across the ring, so that it is readable from the driver's seat. */
function SmallDial({ dial, ground }: { dial: HosDial; ground: string }) {
  const { sideLabel, color, value, remaining } = dial
  // The test for null is needed because `null <= 0` is true in JavaScript, and unknown hours would
  // count as used up. A passed limit colors the whole ring: half an hour over a limit of 11 gives
  // a `value` of about 376 degrees, while the time stays at zero instead of turning negative.
  const isPassed = remaining !== null && remaining <= 0
  // A near or exceeded limit fills the bar with its color. Otherwise the bar takes the color of
  // the panel and looks like a gap in the ring.
  const barColor = alarmColors.includes(color) ? color : ground
  return (
    <View style={styles.dial}>
      <Text allowFontScaling={false} style={styles.label}>
        {sideLabel}
      </Text>
      <View style={styles.ring}>
        <CircularMeter
          width={ringSize}
          height={ringSize}
          strokeWidth={2 * commonSizes.size2}
          value={value}
          meterColor={color}
          fadeColor={isPassed ? color : '#ADADAD40'}
          roundEnd
        />
        <View style={[styles.bar, { backgroundColor: barColor }]}>
          <Text allowFontScaling={false} style={styles.time}>
            {remaining === null ? '-:--' : formatHours(Math.max(0, remaining))}
          </Text>
        </View>
        <Text allowFontScaling={false} style={styles.left}>
          LEFT
        </Text>
      </View>
    </View>
  )
}

const { drivingWarning, drivingViolation } = Colors.dutyStatusColors
/**
 * `SmallDial` compares these with the color of a dial as plain strings, so `dialValues` must take
 * its colors from the same palette.
 */
const alarmColors = [drivingWarning, drivingViolation]

interface RoundButtonProps {
  /**
   * Read by screen readers, since the button itself shows just icons and a badge.
   */
  label: string
  onPress: PressAction
  children: ReactNode
}

/**
 * The context is read here for the look alone: the button fades slightly while the truck moves.
 */
const RoundButton = ({ label, onPress, children }: RoundButtonProps) => (
  <TouchableOpacity
    aria-label={label}
    onPress={onPress}
    style={[styles.button, use(MovingContext) && styles.moving]}
  >
    {children}
  </TouchableOpacity>
)

/**
 * Lies over the lower right corner of its button and sticks out a little. It has a minimum width
 * instead of a fixed one, so that it can grow with a longer count.
 */
const Badge = ({ color, children }: { color: string; children: ReactNode }) => (
  <View style={[styles.badge, { backgroundColor: color }]}>{children}</View>
)

/** The background of the hours while the truck is moving and the driver can't press them. */
const movingGround = '#D2D2D4'
const ringSize = scaleValue(50)
/**
 * `HosColumn` reads this and other constants from further down. That works because it renders
 * after the module has been evaluated, but code that runs at load time must come below them.
 */
const iconSize = 22 * scaleFactor

/**
 * Needed as numbers, because the line heights below are the font size plus one.
 */
const { smallText, smallerText8, smallerText9 } = Scaling.fontSizes
const shadow = { boxShadow: '0 1px 4px rgba(0,0,0,0.4)' }

/**
 * The hint, the status and each dial have fixed heights, which is why the number of dials is
 * enough to work out the column's height. The texts in them turn off font scaling, so that a large
 * system font can't outgrow that room. In the status text, the special sizes come after the base
 * style and override it.
 */
const styles = StyleSheet.create({
  column: { width: columnWidth, alignItems: 'center', gap },
  moving: { opacity: 0.8 },
  button: {
    width: buttonSize,
    height: buttonSize,
    borderRadius: buttonSize / 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.pureWhiteColor,
    ...shadow,
  },
  dot: {
    position: 'absolute',
    top: 4 * scaleFactor,
    right: 4 * scaleFactor,
    width: 9 * scaleFactor,
    height: 9 * scaleFactor,
    borderRadius: 5 * scaleFactor,
    backgroundColor: Colors.redColor,
  },
  badge: {
    position: 'absolute',
    right: -4 * scaleFactor,
    bottom: -3 * scaleFactor,
    minWidth: 18 * scaleFactor,
    height: 18 * scaleFactor,
    paddingHorizontal: 3 * scaleFactor,
    borderRadius: 9 * scaleFactor,
    alignItems: 'center',
    justifyContent: 'center',
  },
  count: bold('smallerText10', Colors.blackColor),
  panel: {
    width: columnWidth,
    alignItems: 'center',
    paddingVertical: 4 * scaleFactor,
    borderRadius: 10 * scaleFactor,
    ...shadow,
  },
  hintRoom: { height: 24 * scaleFactor },
  hint: {
    ...bold(7 * scaleFactor, Colors.textColor),
    textAlign: 'center',
    lineHeight: 8 * scaleFactor,
  },
  status: {
    alignSelf: 'stretch',
    height: 22 * scaleFactor,
    marginVertical: 2 * scaleFactor,
    justifyContent: 'center',
  },
  statusText: {
    ...extrabold('smallerText9', Colors.blackColor),
    textAlign: 'center',
    lineHeight: smallerText9 + 1,
  },
  // In the normal size, this status would touch both edges.
  longStatus: { fontSize: smallerText8 },
  largeStatus: { fontSize: smallText, lineHeight: smallText + 1 },
  // The label is close to its own ring, so that the driver doesn't connect it with the ring above.
  dial: { height: dialRoom, alignItems: 'center', justifyContent: 'flex-end' },
  label: {
    ...bold('smallerText9', Colors.textColor),
    textAlign: 'center',
    marginBottom: scaleFactor,
    lineHeight: smallerText9 + 1,
  },
  ring: { alignItems: 'center' },
  bar: {
    position: 'absolute',
    top: 12 * scaleFactor,
    alignSelf: 'center',
    width: 58 * scaleFactor,
    height: 22 * scaleFactor,
    borderRadius: 4 * scaleFactor,
  },
  time: {
    ...extrabold(21 * scaleFactor, Colors.blackColor),
    textAlign: 'center',
    lineHeight: 22 * scaleFactor,
    letterSpacing: -0.5 * scaleFactor,
  },
  left: {
    ...bold(7 * scaleFactor, Colors.textColor),
    position: 'absolute',
    alignSelf: 'center',
    bottom: 5 * scaleFactor,
    lineHeight: 10 * scaleFactor,
  },
})
