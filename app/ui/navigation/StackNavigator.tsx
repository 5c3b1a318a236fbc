import type { StackName } from 'app/actions/ui/types'
import type { Route } from 'app/core/navigation'
import { backKey } from 'app/platform/backKey'
import { screenStack } from 'app/platform/screenStack'
import type { WizardName } from 'app/reducers/wizard'
import type { FunctionAction } from 'app/types'
import { Inert } from 'app/ui/components/Modal/Inert'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useAfterFrame } from 'app/ui/hooks/useAfterFrame'
import { CommonStyles } from 'app/ui/theme'
import { memo, useLayoutEffect, useMemo, useRef } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'
import type { ConnectedScreen } from './connectScreen'
import { RouteContext } from './RouteContext'
import { StoreGate } from './StoreGate'
import { useWizards } from './useWizards'

interface StackNavigatorProps {
  navName: StackName
  screens: Readonly<Record<string, ConnectedScreen>>
  /** Wizards that stay open while the stack is shown. */
  wizards?: readonly WizardName[]
}

const { Stack, Screen } = screenStack
const none: readonly WizardName[] = []

/**
 * Draws the stack's routes from the store. All of them stay mounted, because a wizard stays open
 * only as long as the screen that opened it is mounted.
 */
export function StackNavigator({ navName, screens, wizards = none }: StackNavigatorProps) {
  const isReady = useWizards(wizards)
  const routes = useAppSelector(state => state.nav[navName].routes)
  const drawnRoutes = useAfterFrame(routes)
  if (!isReady) return null
  const [top, drawnTop] = [routes.at(-1)!.key, drawnRoutes.at(-1)!.key]
  return (
    <Stack>
      {routes.map(({ key, routeName, params }) => {
        // The screen below a new one stays active until the new one is visible.
        const isShown = key === top || key === drawnTop
        return (
          <Screen key={key} id={key} isShown={isShown}>
            <Inert isInert={!isShown} style={styles.screen}>
              <RouteView
                screen={screens[routeName]}
                params={params}
                isCovered={!isShown}
                isDrawn={drawnRoutes.some(route => route.key === key)}
              />
            </Inert>
          </Screen>
        )
      })}
    </Stack>
  )
}

interface RouteViewProps extends ScreenViewProps {
  isCovered: boolean
  /**
   * Until this is true, the screen is empty. It appears at once and gets its content while it
   * slides in.
   */
  isDrawn: boolean
}

function RouteView({ isCovered, isDrawn, screen, params }: RouteViewProps) {
  const goBack = useRef<(() => unknown) | undefined>(undefined)
  const route = useMemo(() => ({ isCovered, goBack }), [isCovered])
  useLayoutEffect(() => backKey.listen(() => goBack.current?.()), [])
  const isReady = useWizards(screen.wizards)
  if (!isReady || !isDrawn) return <View style={CommonStyles.container} />
  return (
    <RouteContext value={route}>
      <StoreGate isOpen={!isCovered}>
        <ScreenView screen={screen} params={params} />
      </StoreGate>
    </RouteContext>
  )
}

interface ScreenViewProps extends Pick<Route, 'params'> {
  screen: ConnectedScreen
}

// Only rendered again when its own parameters change, not when other routes are added or removed.
const ScreenView = memo(function ScreenView({ screen, params }: ScreenViewProps) {
  const exits = useExits(screen)
  const View = screen.getScreen()
  return <View {...params} {...exits} />
})

/** Returns the callbacks of a screen. Each one hides the keyboard and dispatches its action. */
function useExits({ exits }: ConnectedScreen) {
  const dispatch = useAppDispatch()
  return useMemo(() => {
    const bound = Object.entries(exits).map(([name, exit]) => [
      name,
      (...args: unknown[]) => {
        Keyboard.dismiss()
        return dispatch(exit(...args) as FunctionAction<unknown>)
      },
    ])
    return Object.fromEntries(bound)
  }, [dispatch, exits])
}

const styles = StyleSheet.create({ screen: { flex: 1 } })
