// @vitest-environment happy-dom
import {
  act,
  createRef,
  type ReactNode,
  type Ref,
  StrictMode,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
} from 'react'
import { createRoot, type Root } from 'react-dom/client'
import { Provider } from 'react-redux'
import { type Action, applyMiddleware, combineReducers, createStore } from 'redux'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import {
  changeFieldValue,
  Field,
  type FieldBinding,
  type FieldOptions,
  Form,
  type FormHandle,
  formReducer,
  getFormState,
  getFormValues,
  initializeForm,
  resetForm,
  setFormErrors,
  submitForm,
  touchFields,
  untouchFields,
  updateInitialValues,
  useFormValue,
  type Validator,
} from '.'

// React's `act` expects this global flag, and logs warnings without it.
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)

type Values = Record<string, unknown>

const required: Validator = value => (value ? null : 'Required.')
const short: Validator = value => (String(value).length > 3 ? 'Too long.' : null)
const matchA: Validator = (value, values) => (value === values.a ? null : 'Must match.')

let store: ReturnType<typeof createTestStore>
let root: Root
let page: HTMLElement
/**
 * Types of the plain actions that reach the reducer, and the labels of the inputs in the order in
 * which they render. Tests empty both lists before the step that they measure.
 */
let actions: string[]
let drawn: string[]

// In strict mode, React runs the effects of a new component, cleans them up and runs them again. A
// form therefore leaves the store and mounts a second time with the same controller, and has to
// work after that.
describe.each([false, true])('in strict mode (%s)', strict => {
  beforeEach(() => {
    actions = []
    drawn = []
    store = createTestStore()
    page = document.body.appendChild(document.createElement('div'))
    root = createRoot(page)
  })
  // Unmounting runs the cleanup of the forms. It takes their controllers out of a map that belongs
  // to the module and so outlives a single test.
  afterEach(() => act(() => root.unmount()))

  const show = (screen: ReactNode) =>
    act(async () =>
      root.render(
        <Provider store={store}>{strict ? <StrictMode>{screen}</StrictMode> : screen}</Provider>,
      ),
    )

  // The store keeps the spaces, and trimming happens on submission, except for `b`, which is in
  // `skipTrim`. `hidden` has no mounted field, so it is left out until `submitAll` is set.
  test('a form keeps what was typed, and submits its shown fields trimmed', async () => {
    const onSubmit = vi.fn()
    const form = (more: object) => (
      <Form
        name="f"
        initialValues={{ a: '', hidden: ' h ', empty: '' }}
        onSubmit={onSubmit}
        skipTrim={['b']}
        {...more}
      >
        <Text name="a" normalize={(text: string) => text.toUpperCase()} />
        <Text name="b" />
        <Text name="empty" />
      </Form>
    )
    await show(form({}))
    await type('a', ' x ')
    await type('b', ' y ')
    expect(input('a').value).toBe(' X ')
    expect(values()).toEqual({ a: ' X ', b: ' y ', hidden: ' h ', empty: '' })

    expect(await run(submitForm('f'))).toBe(true)
    expect(onSubmit).toHaveBeenLastCalledWith({ a: 'X', b: ' y ', empty: '' })

    // Rendering the same form with other options keeps the controller and the typed values. The
    // commit hands the new options to the controller.
    await show(form({ submitAll: true }))
    await run(submitForm('f'))
    expect(onSubmit).toHaveBeenLastCalledWith({ a: 'X', b: ' y ', empty: '', hidden: 'h' })
  })

  // Errors of the form's validator are collected first, and a field's own error then replaces the
  // one under its name. That is why `a` shows "Required." before "From the form".
  test('an error on a shown field stops the submission and touches all fields', async () => {
    const onSubmit = vi.fn()
    const missing = { message: 'Values are missing.', errorFields: ['a'] }
    await show(
      <Form
        name="f"
        initialValues={{ a: '' }}
        onSubmit={onSubmit}
        validator={() => ({ a: 'From the form', c: 'From the form', missing })}
      >
        <Text name="a" validate={[required, short]} />
        <Text name="b" validate={[short, matchA]} />
      </Form>,
    )
    await act(() => input('a').focus())
    expect(input('a').title).toBe('active')
    await act(() => input('a').blur())
    // Leaving `a` validates the whole form but touches just `a`, so `b` has no visible error yet.
    expect([input('a').title, input('b').title]).toEqual(['Required.', ''])

    await type('a', 'abcd')
    await type('b', 'abc')
    expect(await run(submitForm('f'))).toBe(false)
    // The refused submission touches `b` too, although it never had the focus. "abcd" passes
    // `required` and fails `short`; "abc" passes `short` but differs from `a`.
    expect([input('a').title, input('b').title]).toEqual(['Too long.', 'Must match.'])
    expect(state()?.errors).toMatchObject({ c: 'From the form', missing })

    await type('a', 'abc')
    expect(input('a').title).toBe('From the form')
    expect(onSubmit).not.toHaveBeenCalled()
  })

  // `missing` isn't the name of a mounted field, and an empty text under `a` counts as no error.
  // Neither one blocks the submission.
  test("errors that belong to no shown field don't stop the submission", async () => {
    const onSubmit = vi.fn()
    const validator = () => ({ missing: { message: 'Missing.', errorFields: [] }, a: '' })
    await show(
      <Form name="f" onSubmit={onSubmit} validator={validator}>
        <Text name="a" />
      </Form>,
    )
    expect(await run(submitForm('f'))).toBe(true)
  })

  // With `submitAll`, the check also covers the names of all values in the store, so an error
  // under `hidden` counts without a field to show it.
  test("an error on a field that isn't shown stops a submission of all values", async () => {
    const validator = (values: Values) => (values.hidden ? {} : { hidden: 'Required.' })
    await show(
      <Form
        name="f"
        onSubmit={vi.fn()}
        validator={validator}
        initialValues={{ hidden: '' }}
        submitAll
      >
        <Text name="a" />
      </Form>,
    )
    expect(await run(submitForm('f'))).toBe(false)
    await run(changeFieldValue('f', 'hidden', 'x'))
    expect(await run(submitForm('f'))).toBe(true)
  })

  // `a` differs from its old initial value "1" and is kept. `b` still equals it and moves to "2",
  // even though it has no mounted field.
  test('fields follow a changed initial value until the driver changes them', async () => {
    await show(
      <Form name="f" onSubmit={vi.fn()} initialValues={{ a: '1', b: '1' }} keepDirtyOnReinitialize>
        <Text name="a" />
      </Form>,
    )
    await type('a', 'typed')
    await run(updateInitialValues('f', { a: '2', b: '2' }))
    expect(state()).toMatchObject({
      values: { a: 'typed', b: '2' },
      initialValues: { a: '2', b: '2' },
    })
  })

  test('a key press redraws one control and dispatches one action', async () => {
    const names = ['a', 'b', 'c', 'd']
    await show(
      <Form name="f" onSubmit={vi.fn()}>
        {names.map(name => (
          <Text key={name} name={name} validate={[required]} />
        ))}
      </Form>,
    )
    // The refused submission first touches the fields and gives each an error, so that typing in
    // `b` has an error to clear while the others must stay as they are.
    await run(submitForm('f'))
    drawn = []
    actions = []
    await type('b', 'x')
    // A set is compared because strict mode renders a component twice.
    expect(new Set(drawn)).toEqual(new Set(['b']))
    expect(actions).toEqual(['form/CHANGE_FORM'])

    const errors = state()?.errors
    await type('b', 'xy')
    // Validation returns the previous object if the errors are equal in content, so selectors of
    // the errors see no change.
    expect(state()?.errors).toBe(errors)
  })

  test('fields that are added and removed together are published once and keep their values', async () => {
    const onSubmit = vi.fn()
    const form = (names: string[]) => (
      <Form name="f" onSubmit={onSubmit}>
        {names.map(name => (
          <Text key={name} name={name.slice(0, 1)} />
        ))}
      </Form>
    )
    await show(form(['a', 'b', 'c', 'c2']))
    // The fields register in layout effects, which run before that of the form around them. The
    // mount action thus already has the list of fields. Strict mode is skipped because its
    // repeated effects dispatch more actions.
    if (!strict) expect(actions).toEqual(['form/MOUNT_FORM'])
    await type('b', 'typed')
    actions = []
    await show(form(['a', 'c2', 'd', 'e']))
    if (!strict) expect(actions).toEqual(['form/CHANGE_FORM'])
    expect(state()?.fieldOrder).toEqual(['a', 'c', 'd', 'e'])
    await run(submitForm('f'))
    // `b` still has its text in the store but no field, and the mounted fields have no values, so
    // nothing is left to submit.
    expect(onSubmit).toHaveBeenLastCalledWith({})

    await show(form(['b']))
    expect(input('b').value).toBe('typed')
    await run(submitForm('f'))
    expect(onSubmit).toHaveBeenLastCalledWith({ b: 'typed' })
  })

  test.each([
    ['off', {}, { a: 'typed', b: '1', hidden: 'changed', time: '12:00' }],
    ['on', { enableReinitialize: true }, { a: '2', b: '2', hidden: '2', time: '12:01' }],
    [
      'keeping changes',
      { enableReinitialize: true, keepDirtyOnReinitialize: true },
      { a: 'typed', b: '2', hidden: 'changed', time: '12:01' },
    ],
  ])('new initial values are applied with reinitialization %s', async (_, options, expected) => {
    const form = (a: string, time: string) => (
      <Form
        name="f"
        initialValues={{ a, b: a, hidden: a, time: Temporal.PlainTime.from(time) }}
        onSubmit={vi.fn()}
        {...options}
      >
        <Text name="a" />
        <Text name="b" />
      </Form>
    )
    await show(form('1', '12:00'))
    await type('a', 'typed')
    await run(changeFieldValue('f', 'hidden', 'changed'))
    // The initial values are a new object with the same content, which must not restart the form.
    await show(form('1', '12:00'))
    expect(values()).toMatchObject({ a: 'typed', b: '1', hidden: 'changed' })

    await show(form('2', '12:00'))
    // Just the time differs here. Temporal values have no keys to compare, so this change is found
    // through their texts.
    await show(form('2', '12:01'))
    expect({ ...values(), time: String(values().time).slice(0, 5) }).toEqual(expected)
  })

  test("a reset restores the latest initial values, which `initializeForm` doesn't change", async () => {
    const form = (a: string) => (
      <Form name="f" initialValues={{ a }} onSubmit={fail} enableReinitialize>
        <Text name="a" />
        <Text name="b" validate={[short]} />
      </Form>
    )
    await show(form('1'))
    await show(form('2'))
    await run(initializeForm('f', { a: 'x', b: 'long text' }))
    expect([input('a').value, input('b').value]).toEqual(['x', 'long text'])
    // "long text" is refused before the handler runs. After `b` is shortened, the handler runs and
    // throws, which leaves a `formError` for the reset to clear.
    await run(submitForm('f'))
    expect(input('b').title).toBe('Too long.')
    await run(changeFieldValue('f', 'b', 'b'))
    await run(submitForm('f'))
    expect(state()?.formError).toBeDefined()

    await run(resetForm('f'))
    // `b` has no initial value. The reset gives it an empty text, because a control without a
    // value would keep its old one.
    const values = { a: '2', b: '' }
    expect(state()).toMatchObject({ values, fields: {}, errors: {}, formError: undefined })
  })

  test('errors set from outside stay until the next validation', async () => {
    await show(
      <Form name="f" onSubmit={vi.fn()}>
        <Text name="a" />
      </Form>,
    )
    await run(setFormErrors('f', { a: 'From outside' }))
    // The error is in the store, but the input shows it only once the field is touched.
    expect(input('a').title).toBe('')
    await run(touchFields('f', ['a']))
    expect(input('a').title).toBe('From outside')
    await run(untouchFields('f', ['a']))
    expect(input('a').title).toBe('')
    await run(touchFields('f', ['a']))
    await type('a', 'x')
    expect(input('a').title).toBe('')
  })

  test('each failed submission sets a new error, and the next submission clears it', async () => {
    let attempts = 0
    const seen: unknown[] = []
    const failThenWait = () => {
      // Records what the handler finds when it starts: the previous error is already cleared, and
      // `submitting` is set.
      seen.push(state()?.formError, state()?.submitting)
      if (++attempts < 3) throw new Error('No network')
      return new Promise<void>(() => {})
    }
    await show(<Form name="f" onSubmit={failThenWait} />)

    expect(await run(submitForm('f'))).toBe(false)
    const first = state()?.formError
    expect(first).toEqual({ message: 'No network', originalError: new Error('No network') })
    expect(await run(submitForm('f'))).toBe(false)
    expect(state()?.formError).toEqual(first)
    // Equal messages still come as separate objects, so that a repeated failure can be noticed.
    expect(state()?.formError).not.toBe(first)

    // The third attempt never settles. Its promise is dropped with `void`, since `act` would
    // otherwise wait for it forever. The fourth call then returns false without reaching the
    // handler.
    await act(async () => void store.dispatch(submitForm('f') as never))
    expect(await run(submitForm('f'))).toBe(false)
    expect(attempts).toBe(3)
    expect(seen).toEqual([undefined, true, undefined, true, undefined, true])
  })

  // The handler and the validator close over `mode`, so they see the new one only after a render.
  // `submit` waits for that commit; "bad" is then refused and never reaches `modes`.
  test('a submission uses the state that the screen set just before it', async () => {
    const modes: string[] = []
    const ref = createRef<(mode: string) => Promise<boolean>>()
    await show(<ScreenWithModes ref={ref} onSubmit={mode => modes.push(mode)} />)
    await act(async () => page.querySelector('button')!.click())
    await act(() => ref.current!('called'))
    expect(await act(() => ref.current!('bad'))).toBe(false)
    expect(modes).toEqual(['pressed', 'called'])
  })

  test("a late response doesn't affect a new form with the same name", async () => {
    let answer = (_: Error) => {}
    const onSubmit = () =>
      new Promise((_, reject) => {
        answer = reject
      })
    await show(<Form key="1" name="f" initialValues={{ a: '1' }} onSubmit={onSubmit} />)
    await act(async () => void store.dispatch(submitForm('f') as never))
    expect(state()?.submitting).toBe(true)

    // The new key creates a second controller under the same name. The old form's unmount and its
    // late failure carry the old instance number, and the reducer ignores both.
    await show(<Form key="2" name="f" initialValues={{ a: '2' }} onSubmit={onSubmit} />)
    expect(state()).toMatchObject({ submitting: false, values: { a: '2' } })
    await act(async () => answer(new Error('Too late')))
    expect(state()?.formError).toBeUndefined()

    await show(null)
    expect(store.getState().form).toEqual({})
    expect(await run(submitForm('f'))).toBe(false)
  })

  // Typing renders the screen again, which raises `now` and restarts the form. `a` survives as a
  // changed field, and `typed` stays the same, so the renders come to an end.
  test("initial values that change with every render don't replace the typed text", async () => {
    await show(<ScreenWithClock />)
    await type('a', 'typed')
    expect([input('a').value, page.querySelector('p')?.textContent]).toEqual(['typed', 'typed'])
  })

  test('a screen can fill its form as soon as it is mounted', async () => {
    await show(<ScreenThatFills />)
    expect(input('a').value).toBe('filled')
  })
})

function ScreenWithModes(props: {
  ref: Ref<(mode: string) => Promise<boolean>>
  onSubmit: (mode: string) => void
}) {
  const [mode, setMode] = useState('none')
  const form = useRef<FormHandle>(null)
  const submitAs = (next: string) => {
    setMode(next)
    return form.current!.submit()
  }
  useImperativeHandle(props.ref, () => submitAs)
  return (
    <Form name="f" ref={form} onSubmit={() => props.onSubmit(mode)}>
      <Text name="a" validate={[() => (mode === 'bad' ? 'Bad.' : null)]} />
      <button type="button" onClick={() => submitAs('pressed')} />
    </Form>
  )
}

let now = 0

function ScreenWithClock() {
  const typed = useFormValue<string>('f', 'a')
  return (
    <Form
      name="f"
      initialValues={{ a: '', now: now++ }}
      onSubmit={vi.fn()}
      enableReinitialize
      keepDirtyOnReinitialize
    >
      <Text name="a" />
      <p>{typed}</p>
    </Form>
  )
}

function ScreenThatFills() {
  // Effects run after the layout effects of the same commit, so the form is already mounted and
  // can be found by its name.
  useEffect(() => {
    store.dispatch(initializeForm('f', { a: 'filled' }) as never)
  }, [])
  return (
    <Form name="f" initialValues={{ a: '' }} onSubmit={vi.fn()}>
      <Text name="a" />
    </Form>
  )
}

const Text = (props: { name: string } & FieldOptions) => (
  <Field {...props} component={Input} label={props.name} />
)

function Input({ field, label }: { field?: FieldBinding<string>; label: string }) {
  const { value, touched, active, error, onChange, onFocus, onBlur } = field!
  // Runs during rendering, so a render without any visible change is recorded too.
  drawn.push(label)
  return (
    <input
      name={label}
      title={active ? 'active' : touched ? error : ''}
      value={value ?? ''}
      onChange={event => onChange(event.target.value)}
      onFocus={onFocus}
      onBlur={onBlur}
    />
  )
}

function fail() {
  throw new Error('No network')
}

function createTestStore() {
  return createStore(
    combineReducers({ form: formReducer }),
    applyMiddleware(({ dispatch, getState }) => next => action => {
      // Runs form actions, which are functions, with the store's services and returns their
      // result. They aren't logged; the plain actions that they cause are.
      if (typeof action === 'function') return action({ dispatch, getState })
      actions.push((action as Action).type)
      return next(action)
    }),
  )
}

const state = () => getFormState(store.getState(), 'f')
const values = () => getFormValues<Values>(store.getState(), 'f')
const input = (name: string) => page.querySelector<HTMLInputElement>(`[name="${name}"]`)!

function run<T>(action: (services: { getState: typeof store.getState }) => T) {
  // The asynchronous `act` also waits for a promise that the action returns, so submissions have
  // finished when this resolves.
  return act(async () => store.dispatch(action as never) as T)
}

function type(name: string, text: string) {
  return act(() => {
    const field = input(name)
    // React overrides `value` on the element to remember the last text, and ignores an input event
    // if the text hasn't changed since. The setter of the prototype bypasses that record, so the
    // event reaches `onChange`.
    const { set } = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!
    set!.call(field, text)
    field.dispatchEvent(new Event('input', { bubbles: true }))
  })
}
