/*
 * Picks one of two dashboards from the window height, the carrier's features and a debug switch,
 * and adapts the callbacks to the one chosen. The choice is made again on each render, so a
 * resized window or a changed carrier can swap the dashboards. Whether the vehicle moves is read
 * once here and shared with everything below through MovingContext, including the notices that
 * appear with either dashboard.
 */
import type { Carrier } from 'app/models/ModelRegistry'
import { deviceInfo } from 'app/platform/deviceInfo'
import { MovingContext } from 'app/ui/components/Touchables'
import { useDimensions } from 'app/ui/hooks/dimensions'
import { useAppSelector } from 'app/ui/hooks/store'
import { useIsMoving } from 'app/ui/hooks/useIsMoving'
import { scaleFactor } from 'app/ui/theme'
import { Dashboard } from './Dashboard'
import { LoginIssues } from './LoginIssues'
import { LostChanges } from './LostChanges'
import { columnHeight, messagingRoom } from './navigation/HosColumn'
import { NavigationDashboard } from './navigation/NavigationDashboard'

interface DashboardSelectorProps {
  onShowMenu: () => unknown
  /**
   * The map dashboard passes true for the first flag, and asks for the routing button only while
   * its map is shown and the carrier has no trip workflow. The standard dashboard passes false
   * throughout.
   */
  onLog: (
    tripWorkflowStyle: boolean,
    showRoutingButton: boolean,
    showOffDutyDial: boolean,
  ) => unknown
  onStandardTripConfig: () => unknown
  onDevice: () => unknown
  onDutyStatus: () => unknown
  onMessaging: () => unknown
  onItinerary: (destinationName: string) => unknown
  onRoutingParams: () => unknown
  onTrip: () => unknown
  onTaskForm: () => unknown
  onWorkflowTripConfig: () => unknown
  onDVIR: () => unknown
}

/**
 * Shows the map dashboard if the carrier uses it and the window is tall enough. Otherwise, shows
 * the standard dashboard.
 */
export function DashboardSelector({
  onLog,
  onStandardTripConfig,
  onWorkflowTripConfig,
  ...exits
}: DashboardSelectorProps) {
  const isMoving = useIsMoving()
  const { height } = useDimensions()
  const carrier = useAppSelector(state => state.carrier)
  const isMapHidden = useAppSelector(state => state.debug.hideNavigationMap)
  const { hasMap, canShowMessagingButton } = chooseDashboard(height, carrier)
  return (
    <MovingContext value={isMoving}>
      <LoginIssues />
      <LostChanges />
      {hasMap && !isMapHidden ? (
        <NavigationDashboard
          {...exits}
          onTripConfig={onWorkflowTripConfig}
          canShowMessagingButton={canShowMessagingButton}
          onLog={mapShown => onLog(true, mapShown && !carrier?.isTripWorkflowEnabled, false)}
        />
      ) : (
        <Dashboard
          {...exits}
          onLog={() => onLog(false, false, false)}
          onTripConfig={onStandardTripConfig}
        />
      )}
    </MovingContext>
  )
}

type Features = Pick<
  Carrier,
  'isTripWorkflowEnabled' | 'isNavigationEnabled' | 'isMessagingEnabled'
>

/**
 * A fixed height for each platform, not a measured one.
 */
const statusBarHeight = deviceInfo.os === 'ios' ? 20 : 24

/** Decides whether to show the map dashboard, and whether it has room for the messaging button. */
export function chooseDashboard(windowHeight: number, carrier: Features | null) {
  // For example, a window of 800 on iOS with a scaleFactor of 1 leaves 800 - 70 - 20 - 20 = 690.
  // Only the 70 grows with the scale.
  const height = windowHeight - 70 * scaleFactor - 20 - statusBarHeight
  // With no carrier, both features are undefined, which leads to the standard dashboard.
  const isWanted = Boolean(carrier?.isTripWorkflowEnabled || carrier?.isNavigationEnabled)
  // There are two thresholds. If columnHeight were 600 and messagingRoom 50, a height of 570 would
  // give the map without a messaging button, and 540 no map at all. If the carrier has no
  // messaging, the second flag is true at any height.
  return {
    hasMap: isWanted && height >= columnHeight - messagingRoom,
    canShowMessagingButton: !carrier?.isMessagingEnabled || height >= columnHeight,
  }
}
