import { setIdleTimerDisabled } from 'app/actions/app'
import { BEGIN_FIRMWARE_UPGRADE, FIRMWARE_UPGRADE_PROGRESS } from 'app/actions/device/types'
import { NavigationActions } from 'app/actions/ui/rootNavigation'
import { getServices, put, take } from 'app/core/tasks'
import { getActiveItem } from 'app/reducers/nav'
import type { State } from 'app/types'

/** Keeps the screen on while the driver looks at the dashboard and during a firmware upgrade. */
export function* watchIdleTimer() {
  const { getState } = yield* getServices()
  while (true) {
    const { nav, device } = getState()
    yield* put(setIdleTimerDisabled(device.fwUpgradeInProgress || showsDashboard(nav)))
    yield* take([
      // All navigators have these two types in common.
      NavigationActions.navigate.actionType,
      NavigationActions.back.actionType,
      BEGIN_FIRMWARE_UPGRADE,
      FIRMWARE_UPGRADE_PROGRESS,
    ])
  }
}

function showsDashboard(nav: State['nav']) {
  const isMenuOpen = nav.root.index > 0
  const { routes, index } = nav.dashboard
  return (
    !isMenuOpen && getActiveItem(nav) === 'Dashboard' && routes[index].routeName === 'Dashboard'
  )
}
