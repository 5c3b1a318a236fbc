import { useAppSelector } from 'app/ui/hooks/store'
import { DrivingAlert } from 'app/ui/log/DrivingAlert'
import { getAlerts } from './dialValues'

/** The limits that are near or have passed. */
export function DrivingAlerts() {
  const hos = useAppSelector(state => state.violations.hos)
  return getAlerts(hos).map(alert => <DrivingAlert key={alert.alertType} {...alert} />)
}
