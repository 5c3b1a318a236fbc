// @vitest-environment happy-dom
import { TASK_STARTED } from 'app/actions/tripWorkflow'
import { openForm } from 'app/models/forms/ActiveForm'
import { TripWorkflowForm } from 'app/models/forms/TripWorkflowForm'
import { parseTemplate } from 'app/models/forms/TripWorkflowForm/parseTemplate'
import { createAppStore } from 'app/store'
import { PagedForm } from 'app/ui/screens/shared/pagedForm'
import { drawScreen, type } from 'simulation/testing/screen'
import { test } from 'vitest'

const names = Array.from({ length: 60 }, (_, index) => `field${index}`)
const keyPresses = 200

/**
 * Raised by the getters that `createTemplate` puts on the controls, and set to 0 again right
 * before the timing starts.
 */
let redraws = 0

/** Measures typing into one of 60 fields of a carrier's form, including its checks and drawing. */
test('pagedForm', async () => {
  const store = createAppStore({} as never)
  const fields = names.map(name => ({ name, type: 'text', required: true }))
  const form = TripWorkflowForm.fromConfig({ name: 'bench', fields, template: createTemplate() })
  store.dispatch({ type: TASK_STARTED, taskId: null, activeForm: openForm(form, {}) })
  await drawScreen(store, <PagedForm forTripWorkflow onCancel={() => {}} onSubmit={() => {}} />)

  // The first key press comes before the clock starts, so that work done only once isn't measured.
  await type('field30', 'x')
  redraws = 0
  const start = performance.now()
  // The lengths run from 2 to 21 and start over, so each press changes the text: 'x' is followed
  // by 'xx', and 21 characters are followed by 2.
  for (let i = 0; i < keyPresses; i++) await type('field30', 'x'.repeat(2 + (i % 20)))
  // 200 key presses in 4,000 ms give 1000 * 200 / 4000 = 50 a second.
  const perSecond = (1000 * keyPresses) / (performance.now() - start)
  console.log(
    `\npagedForm\n  key presses among ${names.length} controls of a paged form: ` +
      `${perSecond.toFixed(0)} a second, ${redraws / keyPresses} controls redrawn by each`,
  )
})

function createTemplate() {
  // These are the names in the form's `fields`, so every field has one control.
  const inputs = names.map(name => `<TextInput name="${name}" title="${name}"/>`).join('')
  const template = parseTemplate(
    `<Form title="a" totalPages="1"><Page pageNumber="1">${inputs}</Page></Form>`,
  )
  // The first child is the only page, and its children are the inputs. The getter returns
  // undefined, so counting gives a control no placeholder text.
  for (const { attributes } of template.children[0].children) {
    // Each control reads this once whenever it is drawn.
    Object.defineProperty(attributes, 'placeholder', { get: () => void redraws++ })
  }
  return template
}
