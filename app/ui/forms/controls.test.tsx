// @vitest-environment happy-dom
import { type FieldBinding, Form, type FormHandle, formReducer } from 'app/core/forms'
import { BackendError } from 'app/models/BackendError'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { ModalProvider } from 'app/ui/components/Modal'
import { act, createRef, type ReactNode } from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { Provider } from 'react-redux'
import { combineReducers, createStore } from 'redux'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Checkbox } from './Checkbox'
import { getEmptyStart } from './DatePicker/dateValues'
import { DateTimeInput, type DateTimeInputProps } from './DateTimeInput'
import { FormErrors, getShownErrors } from './FormErrors'
import { MultilineTextInput } from './MultilineTextInput'
import { PickerWithIcon } from './PickerWithIcon'

let root: Root
let store: ReturnType<typeof createFormStore>

// Fake timers must be in place before anything is drawn, so that `press` can move the clock past
// timers that the controls set. The global tells React that updates are wrapped in `act`. A new
// store for each test keeps form state out of the next one.
beforeEach(() => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)
  vi.useFakeTimers()
  store = createFormStore()
  root = createRoot(document.body)
})
afterEach(() => act(() => root.unmount()))

const createFormStore = () => createStore(combineReducers({ form: formReducer }))

function draw(content: ReactNode) {
  return act(async () =>
    root.render(
      <Provider store={store}>
        <ModalProvider>{content}</ModalProvider>
      </Provider>,
    ),
  )
}

/**
 * Nothing here feeds `onChange` back into `value`, so a control still gets its first value after a
 * choice, and tests read what was written from the mock. `more` comes last to override the
 * defaults.
 */
const field = (value: unknown, more = {}): FieldBinding => ({
  value,
  touched: false,
  active: false,
  submitting: false,
  onChange: vi.fn(),
  onFocus: vi.fn(),
  onBlur: vi.fn(),
  ...more,
})

/**
 * Presses the controls with these texts one after another, and waits for modals to open and close.
 */
async function press(...texts: string[]) {
  for (const text of texts) {
    const controls = [...document.querySelectorAll<HTMLElement>('button, [role=radio]')]
    // The last match wins, so an option in an open modal is pressed rather than the control behind
    // it with the same text. Without a match this throws and the test fails.
    await act(async () => controls.findLast(control => control.textContent === text)!.click())
    await act(async () => vi.advanceTimersByTime(300))
    // Timers that were set by renders after the first step need a second step to fire.
    await act(async () => vi.advanceTimersByTime(300))
  }
}

// Columns are the stored value, the props, the shown text, the presses and the written value. In
// the `datetime` row, noon at -05:00 is 11:00 AM in US/Central, whose offset on that day is
// -06:00. The first CONFIRM accepts the date, then 3, 15 and PM give 15:15:00-06:00. In the second
// row, 9 keeps the PM of 13:45 and becomes 21.
test.each<[string, DateTimeInputProps, string, string[], string]>([
  ['2021-03-05', { mode: 'date' }, 'Friday, March 5, 2021', ['31', 'CONFIRM'], '2021-03-31'],
  ['13:45:30', { mode: 'time' }, '1:45:00 PM', ['9', '30', 'CONFIRM'], '21:30:00'],
  ['00:10:00', { mode: 'time' }, '12:10:00 AM', ['PM', 'CONFIRM'], '12:10:00'],
  [
    '2021-03-05 12:00:00-05:00',
    { mode: 'datetime', timezone: 'US/Central' },
    '11:00 AM Mar 5, 2021',
    ['CONFIRM', '3', '15', 'PM', 'CONFIRM'],
    '2021-03-05 15:15:00-06:00',
  ],
  [
    '23:05',
    { mode: 'time', valueFormat: 'HH:mm', displayFormat: 'HH:mm', is24Hour: true },
    '23:05',
    ['00', 'CONFIRM'],
    '23:00',
  ],
])('%s with %o shows %s; pressing %j writes %s', async (value, props, shown, presses, written) => {
  const binding = field(value)
  await draw(<DateTimeInput {...props} field={binding} />)
  expect(document.body.textContent).toBe(shown)
  // Cancelling must write nothing: the exact count at the end would include a write from here.
  await press(shown, 'CANCEL')
  expect(document.body.textContent).toBe(shown)
  await press(shown, ...presses)
  expect(binding.onChange).toHaveBeenCalledExactlyOnceWith(written)
})

test("the return key doesn't add a line break to remarks, where it would be invalid", async () => {
  await draw(<MultilineTextInput field={field('us5555')} />)
  // React listens at the root, so the event must bubble to reach it, and `defaultPrevented` can't
  // become true unless the event is cancelable.
  const key = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true })
  await act(async () => document.querySelector('textarea')!.dispatchEvent(key))
  expect(key.defaultPrevented).toBe(true)
})

test('a time field shows its seconds while its form is being submitted', async () => {
  await draw(<DateTimeInput mode="time" field={field('13:45:30', { submitting: true })} />)
  expect(document.body.textContent).toBe('01:45:30 PM')
})

// Without limits the field opens at the current date. A minimum after it wins, as in the second
// row. A maximum in the past gives 2019-01-01 for 2020-05-05 if there is no minimum, but the
// maximum itself if there is one.
test.each([
  ['2026-06-01', undefined, undefined, '2026-06-01'],
  ['2026-06-01', '2026-07-01', undefined, '2026-07-01'],
  ['2026-06-01', undefined, '2020-05-05', '2019-01-01'],
  ['2026-06-01', '2019-03-01', '2020-05-05', '2020-05-05'],
])('on %s, an empty field between %s and %s opens at %s', (now, minimum, maximum, expected) => {
  const read = (text?: string) => (text ? Temporal.PlainDateTime.from(text) : undefined)
  const start = getEmptyStart(read(now)!, read(minimum), read(maximum))
  expect(start.toPlainDate().toString()).toBe(expected)
})

test('a picker shows labels and writes values, including the empty one', async () => {
  const options = ['', 'US/Central'].map(value => ({ value, label: value || 'Select a timezone' }))
  const drawWith = async (value: string | null) => {
    const binding = field(value)
    await draw(
      <PickerWithIcon
        icon={<FontAwesomeIcon aria-hidden />}
        itemValues={options}
        field={binding}
      />,
    )
    return [document.body.textContent, binding.onChange]
  }
  expect((await drawWith('Mars/Olympus'))[0]).toBe('Mars/Olympus')
  const [shown, onChange] = await drawWith(null)
  expect(shown).toBe('Select a timezone')
  // The bound value stays null, so the same text opens the picker both times. The fourth press
  // hits the empty option in the open picker, because `press` takes the last match.
  await press('Select a timezone', 'US/Central', 'Select a timezone', 'Select a timezone')
  expect(vi.mocked(onChange as () => void).mock.calls).toEqual([['US/Central'], ['']])
})

test.each([
  ['yes', null],
  [null, 'yes'],
])('a tap on a checkbox with %s writes %s', async (value, written) => {
  const binding = field(value)
  await draw(<Checkbox selectedValue="yes" field={binding} />)
  const box = document.querySelector<HTMLElement>('[role=checkbox]')!
  expect(box.getAttribute('aria-checked')).toBe(String(value === 'yes'))
  await act(async () => box.click())
  expect(binding.onChange).toHaveBeenCalledWith(written)
})

test('errors are listed for touched fields, and a combined error replaces those of its fields', () => {
  const touched = { touched: true }
  const form = {
    fieldOrder: ['a', 'b', 'c'],
    fields: { a: touched, c: touched },
    errors: {
      a: 'A is missing.',
      b: 'B is missing.',
      c: 'C is wrong.',
      all: { message: 'Please fill in all fields.', errorFields: ['a', 'b'] },
    },
  }
  // `b` has an error but isn't touched, so it is left out. With `all`, the combined message stands
  // in for `a` and `b`, and `c` keeps its own because it isn't among the `errorFields`. Without
  // touched fields even the combined error stays hidden.
  expect(getShownErrors(form)).toEqual(['A is missing.', 'C is wrong.'])
  expect(getShownErrors(form, undefined, 'all')).toEqual([
    'Please fill in all fields.',
    'C is wrong.',
  ])
  expect(getShownErrors({ ...form, fields: {} }, undefined, 'all')).toEqual([])
})

test('every failed submission opens a prompt, even if the text is the same as before', async () => {
  const failure = new BackendError('InternalError', { message: 'Failed.', xrid: '42' })
  const form = createRef<FormHandle>()
  await draw(
    <Form name="f" ref={form} onSubmit={() => Promise.reject(failure)}>
      <FormErrors />
    </Form>,
  )
  // The second round fails with the very same error object. BACK must empty the body first, or the
  // old prompt would satisfy the check for the new one.
  for (const _ of [1, 2]) {
    await act(async () => form.current!.submit())
    expect(document.body.textContent).toContain('Failed.\n\nXRID: 42')
    await press('BACK')
    expect(document.body.textContent).toBe('')
  }
})
