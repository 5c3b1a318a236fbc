/*
 * Dispatches navigation actions to a real store and checks which screens its `nav` state then
 * holds. The root decides which item is shown and whether the menu covers it, while every stack
 * keeps its own routes. That is why a test can fill the dashboard's stack while the onboarding is
 * still shown.
 */
import { crashReporter } from 'app/platform/crashReporter'
import { createAppStore, type Store } from 'app/store'
import type { Services } from 'app/types'
import { beforeEach, expect, test, vi } from 'vitest'
import {
  goto,
  gotoDashboard,
  gotoMessaging,
  gotoOnboarding,
  initialize,
  showMainMenu,
} from './appNavigation'
import { pop, popTo, push, pushOrPop, reset } from './dashboardNavigation'
import * as logHistory from './logHistoryNavigation'
import * as onboarding from './onboardingNavigation'

let store: Store

// A new store puts every stack back to its first route. The services are empty, so an action that
// needed one would fail.
beforeEach(() => {
  store = createAppStore({} as Services)
})

const getNav = () => store.getState().nav
const getRoutes = () => getNav().dashboard.routes.map(route => route.routeName)
/**
 * The first root route holds the items, and an index above 0 means that the menu is open over
 * them.
 */
const getShownItem = () => {
  const { index, routes } = getNav().root
  const [items] = routes
  return `${items.routes[items.index].routeName}${index ? ' under the menu' : ''}`
}

// Every case takes a different way to the same end, the dashboard with `DailyLog` on top. In the
// first one, the second push of `DailyLog` removes `ChangeStatus` instead of adding a third route.
test.each([
  [
    'pushing a route that is in the stack returns to it',
    [push('DailyLog'), push('ChangeStatus'), push('DailyLog')],
  ],
  ['popping never removes the first route', [pop(), pop(), push('DailyLog')]],
  ['popTo returns to a route', [push('DailyLog'), push('ChangeStatus'), popTo('DailyLog')]],
  [
    'pushOrPop returns to a route in the stack',
    [push('DailyLog'), push('ChangeStatus'), pushOrPop('DailyLog')],
  ],
  ['pushOrPop adds a missing route', [pushOrPop('DailyLog')]],
  ['reset removes all routes but the first', [push('ChangeStatus'), reset(), push('DailyLog')]],
  ['actions of other stacks change nothing', [push('DailyLog'), logHistory.push('SelectCoDriver')]],
])('%s', async (_, actions) => {
  // `popTo` and `pushOrPop` are asynchronous, so each action must finish before the next one
  // starts.
  for (const action of actions) await store.dispatch(action as never)
  expect(getRoutes()).toEqual(['Dashboard', 'DailyLog'])
  // The index must follow the routes, or a removed or covered screen would be the current one.
  expect(getNav().dashboard.index).toBe(1)
})

test('returning to a missing route throws an error and changes nothing', async () => {
  store.dispatch(push('ChangeStatus'))
  const before = getNav()
  await expect(store.dispatch(popTo('DailyLog'))).rejects.toThrow(
    'could not find route=DailyLog in the stack',
  )
  // The same object proves that no action reached the stack before the error.
  expect(getNav()).toBe(before)
})

test("the menu opens over the current item, and choosing an item closes it and keeps the item's stack", () => {
  expect(getShownItem()).toBe('Onboarding')
  // Fills the dashboard's stack without showing it.
  store.dispatch(push('DailyLog'))
  store.dispatch(showMainMenu())
  expect(getShownItem()).toBe('Onboarding under the menu')
  // Choosing an item both closes the menu and switches to the item, but leaves `DailyLog` open in
  // its stack.
  store.dispatch(goto('Dashboard'))
  expect(getShownItem()).toBe('Dashboard')
  expect(getRoutes()).toEqual(['Dashboard', 'DailyLog'])
})

// Without options, the list counts as opened from the menu.
test.each([
  [undefined, true],
  [{ fromMenu: false }, false],
])('the chat list knows if it was opened from the menu, with %o', async (options, fromMenu) => {
  store.dispatch(push('DailyLog'))
  await store.dispatch(gotoMessaging(options))
  expect(getShownItem()).toBe('Messaging')
  // The parameter must be on the first route, since `reset` leaves no other.
  expect(getNav().messaging.routes).toMatchObject([{ key: 'ChatHistory', params: { fromMenu } }])
})

test('no stack keeps a screen of the driver who logged out', async () => {
  // The untouched state is the measure: any route or parameter left from the driver, such as the
  // `logDate` below, makes the comparison fail.
  const fresh = getNav()
  await store.dispatch(gotoDashboard())
  store.dispatch(push('DailyLog'))
  store.dispatch(logHistory.push('ReviewLog', { logDate: '2024-03-05', editable: true }))
  await store.dispatch(gotoOnboarding())
  expect(getNav()).toEqual(fresh)
})

test('the app opens the login if there is no driver', async () => {
  // The new store has no user, so `initialize` chooses the onboarding.
  await store.dispatch(initialize())
  expect(getShownItem()).toBe('Onboarding')
})

test('breadcrumbs name parameters but never hold their values', () => {
  const addBreadcrumb = vi.spyOn(crashReporter, 'addBreadcrumb')
  store.dispatch(onboarding.push('EmailSent', { oldPassword: 'hunter2' }))
  // The parameter appears by its key alone. The whole object is compared, so the password would be
  // noticed in any additional field.
  expect(addBreadcrumb).toHaveBeenCalledWith({
    message: 'nav=onboarding action=navigate',
    category: 'ui.nav',
    data: { routeName: 'EmailSent', params: ['oldPassword'] },
  })
})
