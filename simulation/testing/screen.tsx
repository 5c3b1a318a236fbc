import type { Store } from 'app/store'
import { ActionSheetProvider } from 'app/ui/components/ActionSheet'
import { ModalProvider } from 'app/ui/components/Modal'
import {
  Activity,
  act,
  createRef,
  type ReactNode,
  type Ref,
  useImperativeHandle,
  useState,
} from 'react'
import { createRoot } from 'react-dom/client'
import { Provider } from 'react-redux'
import { onTestFinished, vi } from 'vitest'

/** Draws screens until the end of the test, which needs `happy-dom`. */
export async function drawScreen(store: Pick<Store, 'getState'>, screen: ReactNode) {
  expectActs(true)
  const root = createRoot(document.body)
  const close = () => act(async () => root.unmount())
  onTestFinished(close)
  await act(async () =>
    root.render(
      <Provider store={store as never}>
        <ModalProvider>
          <ActionSheetProvider>{screen}</ActionSheetProvider>
        </ModalProvider>
      </Provider>,
    ),
  )
  return close
}

/** Draws a screen. Returns a function that hides and shows it, as happens to the dashboard. */
export async function drawHideable(store: Pick<Store, 'getState'>, screen: ReactNode) {
  const hide = createRef<(isHidden: boolean) => void>()
  await drawScreen(store, <Hideable ref={hide}>{screen}</Hideable>)
  return (isHidden: boolean) => act(async () => hide.current!(isHidden))
}

interface HideableProps {
  ref: Ref<(isHidden: boolean) => void>
  children: ReactNode
}

function Hideable({ ref, children }: HideableProps) {
  const [isHidden, hide] = useState(false)
  useImperativeHandle(ref, () => hide, [])
  return <Activity mode={isHidden ? 'hidden' : 'visible'}>{children}</Activity>
}

/** Finds elements that the driver can reach. They aren't hidden or covered by another screen. */
export const findShown = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].filter(
    element => !element.closest('[inert], [style*="display: none"]'),
  )

export const findControls = (selector = '[role=button], [role=radio], [role=switch]') =>
  findShown(selector).filter(control => !control.matches('[aria-disabled=true]'))

/** Returns the control's label or, if it has none, its text without icons. */
export const getName = (control: HTMLElement) =>
  control.getAttribute('aria-label') ?? control.textContent!.replace(/\p{Co}/gu, '')

/** Waits for a control whose name starts with this text, then presses it. */
export async function press(name: string) {
  const control = await waitFor(
    () => findControls().find(found => getName(found).startsWith(name)),
    `the control "${name}"`,
  )
  await act(async () => control.click())
}

/** Replaces the text of the field with this name. */
export async function type(name: string, text: string) {
  const field = await waitFor(
    () => findControls('input, textarea').find(found => getName(found) === name),
    `the field "${name}"`,
  )
  await act(async () => {
    // React ignores values that are set in the normal way.
    const { set } = Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')!
    set!.call(field, text)
    field.dispatchEvent(new Event('input', { bubbles: true }))
  })
}

export const see = (text: string) =>
  waitFor(() => document.body.textContent?.includes(text), `the text "${text}"`)

/** Waits until work that a press has started leads to a result. */
export const waitFor = <T,>(find: () => T | undefined | null | false, what = 'the result') =>
  vi.waitFor(async () => {
    expectActs(true)
    await act(async () => {})
    const found = find()
    if (found) return found
    // Until the next attempt, changes may happen without `act`.
    expectActs(false)
    throw new Error(`${what} is missing among: ${document.body.textContent}`)
  }, 15_000)

/** While this is true, React complains about changes outside of `act`. */
const expectActs = (isExpected: boolean) => vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', isExpected)
