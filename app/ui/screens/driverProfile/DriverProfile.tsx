/*
 * Draws the driver's profile page as a column of rows. Three summary rows read their own data from
 * the store and show a fallback headline when it is missing, while the remaining rows lead to
 * settings, diagnostics and logout. The page doesn't navigate by itself: presses go to the
 * callbacks in its props, and the diagnostics row handles its press alone.
 */
import { DutyCycleMap, VehicleTypeMap } from 'app/models/profile/ProfileOptions'
import { hasUnreadMessages } from 'app/reducers/messages'
import { AppVersion } from 'app/ui/components/AppVersion'
import { menuButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { ScrollView, StyleSheet } from 'react-native'
import { DiagnosticsRow } from './DiagnosticsRow'
import { LogoutRow } from './LogoutRow'
import { Detail, Headline, SettingRow, SummaryRow } from './rows'

/**
 * Results are ignored, so a callback may return an action, a promise or nothing.
 */
interface DriverProfileProps {
  onShowMenu: () => unknown
  onDriver: () => unknown
  onCarrier: () => unknown
  onHOSRules: () => unknown
  onTtsSettings: () => unknown
  onChangePassword: () => unknown
  onLogout: () => unknown
}

/** Summarizes the driver, the carrier and the rules, and leads to the settings and the logout. */
export function DriverProfile(props: DriverProfileProps) {
  const hasUnread = useAppSelector(hasUnreadMessages)
  // Undefined without a carrier, which hides the text-to-speech row just as false does.
  const hasMessaging = useAppSelector(state => state.carrier?.isMessagingEnabled)
  return (
    <Screen
      header={{
        left: menuButton(props.onShowMenu, hasUnread),
        title: 'DRIVER PROFILE\n& SETTINGS',
      }}
    >
      <ScrollView contentContainerStyle={screenStyles.column}>
        <DriverRow onPress={props.onDriver} />
        <CarrierRow onPress={props.onCarrier} />
        <RulesRow onPress={props.onHOSRules} />
        {hasMessaging && (
          <SettingRow
            icon="microphone"
            text="Messaging Text-to-Speech Settings"
            onPress={props.onTtsSettings}
          />
        )}
        <SettingRow icon="lock" text="Change Password" onPress={props.onChangePassword} />
        <DiagnosticsRow />
        <LogoutRow onLogout={props.onLogout} />
        <AppVersion style={styles.version} />
      </ScrollView>
    </Screen>
  )
}

/**
 * Shared by the three summary rows. They get their data from the store, so the press handler is
 * all that the parent has to pass.
 */
interface RowProps {
  onPress: () => unknown
}

/**
 * Selects single fields instead of the whole user, so changes to other user fields don't redraw
 * the row by themselves. An empty name counts as missing too and gives the fallback headline.
 */
function DriverRow({ onPress }: RowProps) {
  const name = useAppSelector(({ user }) => user?.fullName)
  const state = useAppSelector(({ user }) => user?.state)
  const licenseNumber = useAppSelector(({ user }) => user?.licenseNumber)
  return (
    <SummaryRow title="DRIVER" image="DriverID" onPress={onPress}>
      <Headline text={name || 'No Name Provided'} />
      <Detail name="STATE" value={state} />
      <Detail name="LICENSE#" value={licenseNumber} />
    </SummaryRow>
  )
}

/**
 * The name alone decides whether the driver counts as connected. Without it the DOT number stays
 * hidden, even if the store has one.
 */
function CarrierRow({ onPress }: RowProps) {
  const name = useAppSelector(state => state.carrier?.name)
  const dotNumber = useAppSelector(state => state.carrier?.dotNumber)
  return (
    <SummaryRow title="CARRIER" image="Building" onPress={onPress}>
      {name ? (
        <>
          <Headline text={name} />
          <Detail name="DOT#" value={dotNumber} />
        </>
      ) : (
        <Headline text="You are not connected to a carrier yet!" />
      )}
    </SummaryRow>
  )
}

/**
 * Needs both values, because each is the key for looking up its display text. If only one is set,
 * the row shows the headline instead of half of the rules.
 */
function RulesRow({ onPress }: RowProps) {
  const cycle = useAppSelector(({ user }) => user?.dutyCycleType)
  const vehicle = useAppSelector(({ user }) => user?.vehicleType)
  return (
    <SummaryRow title="HOURS OF SERVICE RULES" image="Rules" onPress={onPress}>
      {cycle && vehicle ? (
        <>
          <Detail name="Duty Cycle" value={DutyCycleMap[cycle]} />
          <Detail name="Vehicle Type" value={VehicleTypeMap[vehicle]} />
        </>
      ) : (
        <Headline text="You are missing some key rules!" />
      )}
    </SummaryRow>
  )
}

/**
 * The automatic top margin takes up the free height of the column, which moves the version to the
 * bottom when the rows don't fill the screen.
 */
const styles = StyleSheet.create({ version: { textAlign: 'right', marginTop: 'auto' } })
