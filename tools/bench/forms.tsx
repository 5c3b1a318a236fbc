/*
 * Measures how fast text can be typed into one of 60 fields, once with the form library and once
 * with a plain screen that holds the values in its state. Both screens draw the same `Input`,
 * which counts its runs in the shared `redraws`, so they must be measured one after the other.
 * React runs in Node on a simulated page that is put into the globals first.
 */
import { Field, type FieldBinding, Form, formReducer, type Validator } from 'app/core/forms'
import { Window } from 'happy-dom'
import { type ReactNode, useState } from 'react'
import { Provider } from 'react-redux'
import { combineReducers, createStore } from 'redux'

const names = Array.from({ length: 60 }, (_, index) => `field${index}`)
const keyPresses = 1000
const required: Validator = value => (value ? null : 'Required.')

let redraws = 0

/** Compares typing into one of 60 fields with a screen that keeps all values in its own state. */
export async function bench(report: (line: string) => void) {
  const window = new Window()
  Object.assign(globalThis, { window, document: window.document })
  // Newer versions of Node have a navigator of their own, which is kept.
  globalThis.navigator ??= window.navigator as unknown as Navigator
  // React looks for the page as soon as it is loaded.
  const { createRoot } = await import('react-dom/client')
  const { flushSync } = await import('react-dom')

  function measure(screen: ReactNode) {
    const page = document.body.appendChild(document.createElement('div'))
    const root = createRoot(page)
    // The first drawing must be finished before the input can be looked up on the next line.
    flushSync(() => root.render(screen))
    const input = page.querySelectorAll('input')[30]
    const press = () => {
      const start = performance.now()
      // The length goes from 1 to 20 and starts again, so each text differs from the last one and
      // counts as a change.
      for (let i = 0; i < keyPresses; i++) type(input, 'x'.repeat(1 + (i % 20)))
      return (1000 * keyPresses) / (performance.now() - start)
    }
    // This round only warms up the code. The counter is reset after it, so the sum covers the
    // three measured rounds, or 3000 key presses.
    press()
    redraws = 0
    const result = {
      perSecond: Math.max(press(), press(), press()),
      redraws: redraws / (3 * keyPresses),
    }
    flushSync(() => root.unmount())
    return result
  }

  const form = measure(<FormScreen />)
  const plain = measure(<PlainScreen />)
  report(
    `key presses in a form of ${names.length} fields: ${form.perSecond.toFixed(0)} a second, ` +
      `${form.redraws} controls redrawn by each; with the values in the screen's state ` +
      `${plain.perSecond.toFixed(0)} and ${plain.redraws}, ratio ${(form.perSecond / plain.perSecond).toFixed(1)}`,
  )
  // React uses the page once more when it is idle.
  await new Promise(resolve => setTimeout(resolve, 100))
  await window.happyDOM.close()
  Object.assign(globalThis, { window: undefined, document: undefined })
}

function FormScreen() {
  // The initializer runs once per mounted screen, so the store survives redraws.
  const [store] = useState(() => createStore(combineReducers({ form: formReducer })))
  return (
    <Provider store={store}>
      <Form name="bench" onSubmit={() => {}}>
        {names.map(name => (
          <Field key={name} name={name} component={Input} validate={[required]} />
        ))}
      </Form>
    </Provider>
  )
}

function PlainScreen() {
  const [values, setValues] = useState<Record<string, string | null>>({})
  return names.map(name => (
    <Input
      key={name}
      field={{
        value: values[name],
        error: required(values[name], values) ?? undefined,
        touched: false,
        active: false,
        submitting: false,
        // A change replaces the whole object in the screen's state, so all 60 inputs are drawn
        // again for one new value.
        onChange: value => setValues({ ...values, [name]: value }),
        onFocus: () => {},
        onBlur: () => {},
      }}
    />
  ))
}

function Input({ field }: { field?: FieldBinding<string> }) {
  redraws++
  return (
    <input
      value={field?.value ?? ''}
      title={field?.touched ? field.error : ''}
      onChange={event => field?.onChange(event.target.value)}
    />
  )
}

function type(input: HTMLInputElement, text: string) {
  // React only notices a text that was set without its own property.
  const { set } = Object.getOwnPropertyDescriptor(Object.getPrototypeOf(input), 'value')!
  set!.call(input, text)
  // The event must bubble, because React listens at the root of the page and not at the input.
  input.dispatchEvent(new (window as typeof globalThis).Event('input', { bubbles: true }))
}
