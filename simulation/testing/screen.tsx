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

/** For tests with `happy-dom`: draws screens until the end of the test. */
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

/** Gives what hides the screen and shows it again, as happens to the dashboard. */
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

/** What the driver can reach, without what lies below a modal or another screen, or is hidden. */
export const findShown = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(selector)].filter(
    element => !element.closest('[inert], [style*="display: none"]'),
  )

export const findControls = (selector = '[role=button], [role=radio], [role=switch]') =>
  findShown(selector).filter(control => !control.matches('[aria-disabled=true]'))

/** Its label, else its text without the icons. */
export const getName = (control: HTMLElement) =>
  control.getAttribute('aria-label') ?? control.textContent!.replace(/\p{Co}/gu, '')

/** Presses the control whose name begins like this, as soon as there is one. */
export async function press(name: string) {
  const control = await waitFor(
    () => findControls().find(found => getName(found).startsWith(name)),
    `the control "${name}"`,
  )
  await act(async () => control.click())
}

/** Types into the field with this name, in place of what it holds. */
export async function type(name: string, text: string) {
  const field = await waitFor(
    () => findControls('input, textarea').find(found => getName(found) === name),
    `the field "${name}"`,
  )
  await act(async () => {
    // React overlooks a value that is set in the ordinary way.
    const { set } = Object.getOwnPropertyDescriptor(Object.getPrototypeOf(field), 'value')!
    set!.call(field, text)
    field.dispatchEvent(new Event('input', { bubbles: true }))
  })
}

export const see = (text: string) =>
  waitFor(() => document.body.textContent?.includes(text), `the text "${text}"`)

/** Waits until the work that a press began has led to something. */
export const waitFor = <T,>(find: () => T | undefined | null | false, what = 'the result') =>
  vi.waitFor(async () => {
    expectActs(true)
    await act(async () => {})
    const found = find()
    if (found) return found
    // What comes until the next look comes by itself.
    expectActs(false)
    throw new Error(`${what} is missing among: ${document.body.textContent}`)
  }, 15_000)

/** React complains of changes outside of `act` while it expects all of them within. */
const expectActs = (isExpected: boolean) => vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', isExpected)
