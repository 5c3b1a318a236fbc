// @vitest-environment happy-dom

import { PROMPT_CONTINUE_PC } from 'app/actions/eld/types'
import { setMapViewType } from 'app/actions/mapping'
import { SET_CARRIER } from 'app/actions/profile/types'
import { goto, gotoDashboard, gotoOnboarding, showMainMenu } from 'app/actions/ui/appNavigation'
import { pop, push, reset } from 'app/actions/ui/dashboardNavigation'
import * as logHistory from 'app/actions/ui/logHistoryNavigation'
import { Carrier } from 'app/models/ModelRegistry'
import { createAppStore, type Store } from 'app/store'
import type { Services } from 'app/types'
import { Button } from 'app/ui/components/Button'
import { backButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useAppSelector } from 'app/ui/hooks/store'
import type { ConnectedScreen } from 'app/ui/navigation/connectScreen'
import { StackNavigator } from 'app/ui/navigation/StackNavigator'
import { act, type FunctionComponent } from 'react'
import { Text } from 'react-native'
import { drawScreen, findShown, press } from 'simulation/testing/screen'
import { beforeEach, expect, test, vi } from 'vitest'
import { DrivingPrompts } from './DrivingPrompts'
import { RootNavigator } from './RootNavigator'

// Uses the real routes. Their screens only show the component's name and a button for each exit.
vi.mock('app/ui/navigation/connectScreen', () => ({
  // The exits and wizards of each route pass through unchanged, so the tests run against the real
  // navigation and wizard lists. The defaults cover routes that name neither.
  connectScreen: (getScreen: () => FunctionComponent, exits = {}, wizards = []) => {
    // NamedScreen is created once per route, outside of the returned getter. A component made anew
    // on each getScreen call would be a new type to React, which would then remount the screen and
    // lose its state. The real component is not asked for until the screen renders.
    const NamedScreen = (props: object) => <SimpleScreen {...props} name={getScreen().name} />
    return { getScreen: () => NamedScreen, exits, wizards } satisfies ConnectedScreen
  },
}))

interface SimpleScreenProps {
  name: string
  /**
   * The template key lets a screen have differently named exits, as long as they start with "on"
   * and can be called without arguments.
   */
  [exit: `on${string}`]: () => unknown
}

function SimpleScreen({ name, ...props }: SimpleScreenProps) {
  // The first of these exits that exists becomes the header's button, so onBack wins over onCancel
  // and onClose. A screen with none of them gets no button on the left.
  const goBack = props.onBack ?? props.onCancel ?? props.onClose
  // Other props can arrive as well, so only keys that start with "on" become buttons. An exit
  // called onSign gets the text "Sign", and that is what press looks for further down.
  const exits = Object.entries(props).filter(([key]) => key.startsWith('on'))
  return (
    <Screen header={{ title: name, left: goBack && backButton(goBack) }}>
      {exits.map(([key, exit]) => (
        <Button key={key} text={key.slice(2)} onPress={() => exit()} />
      ))}
    </Screen>
  )
}

const logDate = '2024-03-05'

let store: Store

// Each test gets its own store, so routes and wizards from one test can't leak into the next. The
// services are an empty object behind a cast, so an action that reaches for one would find
// undefined.
beforeEach(() => {
  store = createAppStore({} as Services)
})

/** Dispatches all actions at once, so that React only renders the result. */
const dispatch = (...actions: unknown[]) =>
  act(async () => {
    for (const action of actions) store.dispatch(action as never)
  })

/**
 * Includes the screens that are mounted but hidden, in document order. Comparing this with
 * getShown tells a covered screen from one that has been unmounted.
 */
const getTitles = () => [...document.querySelectorAll('[role=heading]')].map(e => e.textContent)
const getShown = () => findShown('[role=heading]').map(element => element.textContent)

test('a stack with several screens is mounted only while it is shown', async () => {
  await drawScreen(store, <RootNavigator />)
  expect(getTitles()).toEqual(['Welcome'])
  await dispatch(gotoDashboard(), push('DailyLog'), push('SignLog', { logDate }))
  expect(getTitles()).toEqual(['DashboardSelector', 'DailyLog', 'SignLog'])
  expect(getShown()).toEqual(['SignLog'])
  // The dashboard's stack now has three routes, so RootNavigator doesn't keep it in a hidden
  // Activity, and its titles leave the document.
  await dispatch(goto('LogHistory'))
  expect(getTitles()).toEqual(['LogHistory'])
  // The routes stay in the store while the stack is unmounted, so the same three screens are built
  // again from them.
  await dispatch(goto('Dashboard'))
  expect(getTitles()).toEqual(['DashboardSelector', 'DailyLog', 'SignLog'])
  await dispatch(showMainMenu())
  expect(getShown()).toEqual([])
})

test('only the dashboard keeps its state while hidden, and only for the same driver', async () => {
  const findDashboard = () => document.querySelector('[role=heading]')
  await drawScreen(store, <RootNavigator />)
  await dispatch(gotoDashboard())
  // The DOM node itself is kept for comparison. A remounted screen would have the same title, but
  // on a different node.
  const dashboard = findDashboard()
  await dispatch(goto('LogHistory'))
  expect(getShown()).toEqual(['LogHistory'])
  await dispatch(goto('Dashboard'))
  expect(getShown()).toEqual(['DashboardSelector'])
  expect(findDashboard()).toBe(dashboard)

  await dispatch(goto('DriverProfile'))
  // The onboarding stack is the one case where even a dashboard with a single route is unmounted.
  // That is why getTitles is used here: it would also find a hidden dashboard.
  await dispatch(gotoOnboarding())
  expect(getTitles()).toEqual(['Welcome'])
  await dispatch(gotoDashboard())
  expect(findDashboard()).not.toBe(dashboard)
})

test('the menu shows the chats as its second item if the carrier has them', async () => {
  const carrier = new Carrier({ featureFlags: ['twilio_driver_support_channel'] })
  const getItems = () =>
    [...document.querySelectorAll('nav [role=button]')].map(button => button.textContent)
  await drawScreen(store, <RootNavigator />)
  expect(getItems()).toEqual([])
  await dispatch(gotoDashboard())
  const items = getItems()
  // This is the position of Log History before the chats appear. The chats are expected to take
  // this index and to push Log History down by one.
  const second = items.findIndex(item => item?.includes('Log History'))
  await dispatch({ type: SET_CARRIER, carrier })
  // With toSpliced, the expected list is a copy of the old one with a single insertion, so the
  // check also fails if another item moves, changes or vanishes.
  expect(getItems()).toEqual(items.toSpliced(second, 0, expect.stringContaining('Messaging')))
})

test.each([
  ['on another stack', [goto('VehicleInspection')]],
  ['on the same stack', [reset(), push('CreateDVIR')]],
])('a wizard stays open if the next screen %s needs it, too', async (_, actions) => {
  await drawScreen(store, <RootNavigator />)
  await dispatch(gotoDashboard(), push('SignLog', { logDate }))
  // Both actions of the second case run before React renders. A render between them would show the
  // dashboard without the next screen, and the wizard could be closed there.
  await dispatch(...actions)
  // The names are sorted because their order doesn't matter here. The exact list also proves that
  // no other wizard is left active.
  expect([...store.getState().wizard._active].sort()).toEqual([
    'signature',
    'vehicleInspection',
    'vehicleSearch',
  ])
})

const seen: unknown[] = []

/**
 * Records the signature it reads on each render, so the length of the list is the number of
 * renders and its entries show what the screen saw.
 */
function SignLog() {
  seen.push(useAppSelector(state => state.wizard.signature?.signature))
  return <Text>{seen.length}</Text>
}

test('a screen gets a fresh wizard, and is only rendered again once it is visible', async () => {
  // Only SignLog asks for a wizard, so nothing but its own arrival and departure decides when the
  // signature is reset.
  const screens = {
    Dashboard: { getScreen: () => SimpleScreen, exits: {}, wizards: [] },
    SignLog: { getScreen: () => SignLog, exits: {}, wizards: ['signature'] },
    CreateSignature: { getScreen: () => SimpleScreen, exits: {}, wizards: [] },
  } satisfies Record<string, ConnectedScreen>
  await drawScreen(store, <StackNavigator navName="dashboard" screens={screens} />)
  await dispatch(push('SignLog', { logDate }))
  await dispatch(push('CreateSignature'))
  await dispatch({ type: 'SET_SIGNATURE', signature: 'data:' })
  // SignLog is covered by CreateSignature, so the new signature must not render it. The one entry
  // is null and not undefined, which shows that the wizard was already in the store at the first
  // render.
  expect(seen).toEqual([null])
  await dispatch(pop())
  expect(seen).toEqual([null, 'data:'])
  await dispatch(pop())
  await dispatch(push('SignLog', { logDate }))
  // Popping SignLog and pushing it again starts a new wizard, so the signature "data:" from the
  // first visit is gone.
  expect(seen).toEqual([null, 'data:', null])
})

test("the browser's back button does the same as the button in the header", async () => {
  await drawScreen(store, <RootNavigator />)
  await dispatch(gotoDashboard(), push('DailyLog'), push('SignLog', { logDate }))
  // The menu is closed and counts as 0, and the third route of the stack has index 2, so there are
  // 0 + 2 steps back.
  expect(history.state).toEqual({ step: 2 })
  // Imitates the browser: after a step back, the current history entry holds the lower step, and
  // then popstate is fired. Setting the state first matters, because a handler can read it during
  // the event.
  history.replaceState({ step: 1 }, '')
  await act(async () => dispatchEvent(new PopStateEvent('popstate')))
  expect(getShown()).toEqual(['DailyLog'])
})

test("the browser's back button doesn't close the screen behind a prompt", async () => {
  await drawScreen(
    store,
    <>
      <RootNavigator />
      <DrivingPrompts />
    </>,
  )
  await dispatch(gotoDashboard(), push('DailyLog'), { type: PROMPT_CONTINUE_PC })
  // DailyLog alone accounts for one step, and the open prompt adds the second. Going back from 2
  // to 1 therefore uses up the prompt's step, and DailyLog stays.
  expect(history.state).toEqual({ step: 2 })
  history.replaceState({ step: 1 }, '')
  await act(async () => dispatchEvent(new PopStateEvent('popstate')))
  expect(getTitles()).toEqual(['DashboardSelector', 'DailyLog'])
})

test('the browser can go back from the itinerary to the map', async () => {
  await drawScreen(store, <RootNavigator />)
  await dispatch(gotoDashboard())
  // The state can be null before the first step is recorded, which counts as step 0 as well.
  expect(history.state?.step ?? 0).toBe(0)
  await dispatch(setMapViewType('mapViewTypeItinerary'))
  // The dashboard still has a single route with index 0. The step comes from the itinerary, which
  // leads back to the map.
  expect(history.state).toEqual({ step: 1 })
})

test.each([
  {
    item: 'Dashboard',
    open: push('DailyLog'),
    day: 'DailyLog',
    signed: 'DailyLog',
    forToday: true,
  },
  {
    item: 'LogHistory',
    open: logHistory.push('ReviewLog', { logDate, editable: true }),
    day: 'ReviewLog',
    signed: 'LogHistory',
    forToday: undefined,
  },
] as const)('editing a log leads back to $day, and signing it leads to $signed', async entry => {
  await drawScreen(store, <RootNavigator />)
  await dispatch(goto(entry.item), entry.open)
  await press('EditEldDriving')
  await press('ApplyDriving')
  const { dashboard, logHistory } = store.getState().nav
  // The same editing screens are used in both stacks, so the test looks into the one that the case
  // started from.
  const { routes } = entry.forToday ? dashboard : logHistory
  // The forToday param must survive the way from the edit screen to ApplyDrivingTime. For the log
  // history it has to be undefined.
  expect(routes.at(-1)).toMatchObject({
    key: 'ApplyDrivingTime',
    params: { forToday: entry.forToday },
  })
  await press('Apply')
  // Applying closes the editing screens in one go and reveals the day they were opened from, not
  // the screen just before.
  expect(getShown()).toEqual([entry.day])
  await press('Sign')
  await press('Agree')
  expect(getShown()).toEqual([entry.signed])
})
