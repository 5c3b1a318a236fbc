import { useAppSelector } from 'app/ui/hooks/store'
import { DrivingAlert } from 'app/ui/log/DrivingAlert'
import { getAlerts } from './dialValues'

/** Shows an alert for each limit that is near or exceeded. */
export function DrivingAlerts() {
  const hos = useAppSelector(state => state.violations.hos)
  return getAlerts(hos).map(alert => <DrivingAlert key={alert.alertType} {...alert} />)
}
