/*
 * Lays out the standard dashboard from the store and reports presses through callbacks. The type
 * of dial on display is worked out once in Dashboard and handed to both HosDials and
 * DutyStatusPanel, so the two agree. In landscape the dials get a scrolling column of their own
 * beside the controls; otherwise they scroll with the other sections. Parts that depend on
 * fast-changing or detailed state, such as the log badge and the device button, select it
 * themselves, which keeps those updates out of the whole screen.
 */
import { getLogger } from 'app/core/logging'
import { hasOpenIssue } from 'app/models/log/dailyLogUtils'
import { DeviceStatus } from 'app/models/vehicle/connectionStatus'
import { hasUnreadMessages } from 'app/reducers/messages'
import { Button, type ButtonProps } from 'app/ui/components/Button'
import { menuButton } from 'app/ui/components/headerButtons'
import { IconWithNotificationBadge, NavBarLogIcon } from 'app/ui/components/Icons'
import { Screen } from 'app/ui/components/Screen'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { MovingContext } from 'app/ui/components/Touchables'
import { useMainViewDimensions, useWindowShape } from 'app/ui/hooks/dimensions'
import { useAppSelector } from 'app/ui/hooks/store'
import { Colors, Scaling, scaleFactor } from 'app/ui/theme'
import { type ReactNode, useEffect, useMemo, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { DrivingAlerts } from './DrivingAlerts'
import { DutyStatusPanel } from './DutyStatusPanel'
import { DIAL_AREA_SHARE } from './dialSizes'
import { type DialType, findDial } from './dialValues'
import { HosDials } from './HosDials'
import { getTripTitle } from './tripTitle'

const logger = getLogger('app.ui.screens.dashboard.Dashboard')

interface DashboardProps {
  onShowMenu: () => unknown
  onLog: () => unknown
  onTripConfig: () => unknown
  onDutyStatus: () => unknown
  onDevice: () => unknown
  onMessaging: () => unknown
  onTrip: () => unknown
}

/** Shows the standard dashboard: the hours left, the duty status, and buttons for other screens. */
export function Dashboard({
  onShowMenu,
  onLog,
  onTripConfig,
  onDutyStatus,
  onDevice,
  onMessaging,
  onTrip,
}: DashboardProps) {
  useEffect(() => logger.debug('Mounting standard dashboard'), [])
  // This describes the main view and decides between one column and two. useIsLow asks about the
  // window instead and only makes things flatter, so a large landscape screen gets two columns
  // with full-sized buttons.
  const { isLandscape, width } = useMainViewDimensions()
  const isLow = useIsLow()
  // Without a carrier in the store, this and hasTrips are false, and their sections stay hidden.
  const hasMessaging = useAppSelector(state => state.carrier?.isMessagingEnabled ?? false)
  const hasUnread = useAppSelector(hasUnreadMessages)
  const hasTrips = useAppSelector(state => state.carrier?.isTripWorkflowEnabled ?? false)

  // Stays null until the driver picks a dial. What counts for the display is the type that
  // findDial returns for this choice, not the choice itself. The state lives here rather than in
  // HosDials because turning the device moves the dials to another place in the tree, which mounts
  // them anew; the choice survives that.
  const [chosenDial, setChosenDial] = useState<DialType | null>(null)
  // The hours change every few seconds. Selecting only the type spares the screen a re-render.
  const dialType = useAppSelector(state => findDial(state.violations.hos, chosenDial).type)

  // The driver may look at another limit even while driving.
  const dialArea = (
    <MovingContext value={false}>
      <HosDials selected={dialType} onSelect={setChosenDial} />
    </MovingContext>
  )

  // dialArea is placed in exactly one of two spots, depending on isLandscape. DutyStatusPanel
  // comes after the ScrollView rather than inside it, so it stays visible however far the sections
  // are scrolled. The pair of device and trip sections is stacked in landscape and side by side
  // otherwise, where the `half` style gives each the same width.
  return (
    <Screen
      header={{
        left: menuButton(onShowMenu, hasUnread),
        right: {
          text: 'DAILY LOG',
          icon: <LogIcon />,
          color: Colors.whiteColor,
          width: 0,
          onPress: onLog,
        },
      }}
      bodyStyle={isLandscape && styles.wideBody}
    >
      {isLandscape && (
        <ScrollView
          style={{ flexGrow: 0, width: width * DIAL_AREA_SHARE }}
          contentContainerStyle={styles.dials}
        >
          {dialArea}
        </ScrollView>
      )}
      <View style={styles.controls}>
        <ScrollView contentContainerStyle={[styles.content, isLow && styles.low]}>
          {!isLandscape && dialArea}
          <DrivingAlerts />
          {hasTrips && (
            <Section title="TRIP WORKFLOW">
              <TripButton onPress={onTrip} />
            </Section>
          )}
          <View style={[isLandscape ? styles.column : styles.row, isLow && styles.low]}>
            <View style={!isLandscape && styles.half}>
              <Section title="DEVICE STATUS">
                <DeviceButton onPress={onDevice} />
              </Section>
            </View>
            <View style={!isLandscape && styles.half}>
              <Section title="TRIP CONFIGURATION">
                <PlainButton
                  text="CHANGE"
                  aria-label="Trip configuration: CHANGE"
                  onPress={onTripConfig}
                />
              </Section>
            </View>
          </View>
          {hasMessaging && (
            <Section title="MESSAGING">
              <PlainButton
                text="CHECK MESSAGES"
                notificationBadge={hasUnread}
                onPress={onMessaging}
              />
            </Section>
          )}
        </ScrollView>
        <DutyStatusPanel dialType={dialType} onPress={onDutyStatus} />
      </View>
    </Screen>
  )
}

/** Returns true on a phone held sideways, where only flat buttons fit without scrolling. */
function useIsLow() {
  // Both conditions must hold: a small screen held upright and a large one held sideways keep the
  // taller layout. Dashboard, Section and PlainButton each call this hook, so they switch together
  // without passing a prop.
  const { isLandscape, isSmallScreen } = useWindowShape()
  return isLandscape && isSmallScreen
}

/** Shows a title above a button, or beside it on a phone held sideways. */
function Section({ title, children }: { title: string; children: ReactNode }) {
  // The early return is fine for React because no hook follows it. Outside the low layout, the
  // title and its children are left to TitledBlock.
  if (!useIsLow()) return <TitledBlock title={title}>{children}</TitledBlock>
  // The title column has a fixed width, so the buttons of all sections start at the same distance
  // from the left. largestTitle={1} goes with that width, as a title has no room to grow there.
  return (
    <View style={styles.section}>
      <View style={styles.title}>
        <TitledBlock title={title} largestTitle={1} />
      </View>
      <View style={styles.half}>{children}</View>
    </View>
  )
}

/** Shows a badge if today's log has an issue that the driver needs to resolve. */
function LogIcon() {
  // This is null without a log for today, and no badge is shown then.
  const log = useAppSelector(state => state.dailyLogs.today)
  // Gives undefined if the date has no change requests. The empty list is filled in later, inside
  // useMemo, because a selector that made a new array each time would cause a re-render after
  // every store update.
  const requests = useAppSelector(state => log && state.changeRequests.byDate[log.date])
  // The check runs again only if the log or its requests are replaced by new objects, so it relies
  // on the reducers not changing them in place.
  const hasIssue = useMemo(() => log !== null && hasOpenIssue(log, requests ?? []), [log, requests])
  return (
    <IconWithNotificationBadge
      icon={<NavBarLogIcon tintColor={Colors.whiteColor} />}
      showBadge={hasIssue}
    />
  )
}

function DeviceButton({ onPress }: Pick<ButtonProps, 'onPress'>) {
  // The status is selected first because the text, the color and the badge all follow from it. The
  // second selector uses the status of the current render, so the text can't belong to a different
  // status than the color.
  const status = useAppSelector(state => DeviceStatus._fromState(state.device))
  const text = useAppSelector(({ device }) => DeviceStatus._toString(status, device.connectedTo))
  return (
    <PlainButton
      onPress={onPress}
      text={text}
      aria-label={`Device status: ${text}`}
      textColor={deviceColors[status]}
      notificationBadge={status === DeviceStatus.UpdatePending}
    />
  )
}

/**
 * A status without an entry gives undefined, and PlainButton then falls back to its default gold.
 * That works for undefined only: a null would be passed on as the color.
 */
const deviceColors: Partial<Record<DeviceStatus, string>> = {
  offline: Colors.whiteColor,
  online: Colors.greenColor,
  syncing: Colors.greenColor,
  updatePending: Colors.greenColor,
}

/**
 * The visible text is just the trip title, so the label adds what the button is about.
 */
function TripButton({ onPress }: Pick<ButtonProps, 'onPress'>) {
  const title = useAppSelector(getTripTitle)
  return <PlainButton text={title} aria-label={`Trip workflow: ${title}`} onPress={onPress} />
}

/** Shows a button that stands out less than the one with the duty status. */
function PlainButton({ textColor = Colors.goldColor, ...props }: ButtonProps) {
  // The low layout uses 36 instead of 48 for the height, before scaling. It also caps the text
  // scale at 1.2, so that enlarged system text still fits the flatter button.
  const isLow = useIsLow()
  // The caller's props are spread first, so the size, background, font and shape set below win
  // over anything passed in. textColor was taken out of the props to give it a default and is
  // therefore passed again.
  return (
    <Button
      {...props}
      width={0}
      height={(isLow ? 36 : 48) * scaleFactor}
      bgColor={Colors.listItemColors.background}
      textColor={textColor}
      fontSize={isLow ? Scaling.fontSizes.normalText : Scaling.fontSizes.largeText}
      maxFontSizeMultiplier={isLow ? 1.2 : undefined}
      badgeSize={8 * scaleFactor}
      viewStyle={styles.button}
    />
  )
}

/**
 * A constant because several styles share it. The `low` style follows `content` and `column` in
 * the style arrays, so its gap of 6 replaces this 10 on a phone held sideways.
 */
const gap = 10 * scaleFactor

/**
 * In the wide layout, `controls` takes the width that the dial column leaves. The flexGrow in
 * `dials` lets short content fill the column's height, so that it can be centered, while longer
 * content still scrolls.
 */
const styles = StyleSheet.create({
  wideBody: { flexDirection: 'row' },
  dials: { flexGrow: 1, justifyContent: 'center' },
  controls: { flex: 1 },
  content: { paddingHorizontal: 14 * scaleFactor, paddingBottom: gap, gap },
  row: { flexDirection: 'row', gap },
  column: { gap },
  low: { gap: 6 * scaleFactor },
  half: { flex: 1 },
  section: { flexDirection: 'row', alignItems: 'center', gap: 6 * scaleFactor },
  title: { width: 98 * scaleFactor },
  button: { borderRadius: 5 * scaleFactor },
})
