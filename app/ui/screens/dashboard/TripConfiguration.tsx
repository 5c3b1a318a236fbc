/*
 * Passes today's log and the navigation callbacks to the shared trip header form.
 */
import { useAppSelector } from 'app/ui/hooks/store'
import { TripHeaderScreen } from 'app/ui/screens/shared/tripInformation'

interface TripConfigurationProps {
  onBack: () => unknown
  onConfirm: () => unknown
  onAddCoDriver: () => unknown
}

/** Lets the driver edit the header of today's log. */
export function TripConfiguration(props: TripConfigurationProps) {
  const log = useAppSelector(state => state.dailyLogs.today)
  // Without a snapshot or rule set this counts as true, so the split berth question only appears
  // if `onDutyShiftClock` is known to be false.
  const hasShiftClock = useAppSelector(
    state => state.violations.hosSnapshot?.ruleSet?.onDutyShiftClock ?? true,
  )
  return (
    <TripHeaderScreen
      {...props}
      title={'TRIP\nCONFIGURATION'}
      log={log}
      asksForSplitBerth={!hasShiftClock}
    />
  )
}
