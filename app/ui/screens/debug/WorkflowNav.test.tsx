// @vitest-environment happy-dom
import { forceSync } from 'app/actions/sync'
import { SyncResources } from 'app/models/syncResources'
import { systemConsole } from 'app/platform/console'
import { startLoggedInPhone } from 'simulation/testing/office'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { drawScreen, press, type, waitFor } from 'simulation/testing/screen'
import { expect, test, vi } from 'vitest'
import { WorkflowNav } from './WorkflowNav'

/**
 * Starts with a line break, so it can follow a type line directly: `type: form${form}` gives the
 * type on one line and the properties below it.
 */
const form = `
properties:
  name: Fuel
  template: <Form title="Fuel Stop" totalPages="1"><Page pageNumber="1"/></Form>`

test('YAML text opens a task or a document, or the log says what is wrong', async () => {
  const phone = await startPhoneWithDriver()
  const onForm = vi.fn()
  await drawScreen(phone, <WorkflowNav onBack={() => {}} onForm={onForm} />)
  const load = async (text: string) => {
    await type('Enter a yaml file', text)
    await press('LOAD YAML FORM')
  }

  await load(`type: form${form}`)
  await waitFor(() => onForm.mock.calls.length === 1)
  const { tripWorkflow } = phone.getState()
  expect(tripWorkflow).toMatchObject({
    activeTaskId: null,
    activeForm: { title: 'Fuel Stop', taskTitle: 'Dummy task -- Fuel', currentPage: 1 },
  })
  // YAML reads 12 as a number, yet the store is expected to hold the scheme id as the string '12'.
  await load(`type: document\ndocument_type: 12${form}`)
  await waitFor(() => onForm.mock.calls.length === 2)
  expect(phone.getState().documents).toMatchObject({
    activeDocumentSchemeId: '12',
    activeDocument: { title: 'Fuel Stop' },
  })
  // YamlTask passes on whether the type was 'form', hence true for the first text and false for
  // the second.
  expect(onForm.mock.calls).toEqual([[true], [false]])

  for (const [text, message] of [
    ['type: [form', 'loadYamlTask yaml parsing error: '],
    [`type: !!js/function form${form}`, 'loadYamlTask yaml parsing error: Unresolved tag'],
    [`type: trip${form}`, 'Task is not a form type or document type'],
    ['type: form', 'Task is not a form type or document type'],
    ['type: form\nproperties: {template: <Page/>}', 'loadYamlTask task loading error: '],
  ]) {
    // Empties the log in place before each case. The third and fourth cases expect the same
    // message, so without this the fourth would pass on the line that the third left behind.
    phone.lines.length = 0
    await load(text)
    await waitFor(() => phone.lines.some(line => line.includes(message)), message)
  }
  expect(onForm).toHaveBeenCalledTimes(2)
  // Compares by identity with the state taken after the first load. Neither the document nor the
  // five bad texts may have replaced the trip state.
  expect(phone.getState().tripWorkflow).toBe(tripWorkflow)
})

test('a dumped trip plan can be dispatched, and the trip can be started and ended by hand', async () => {
  const phone = await startLoggedInPhone()
  const { dispatch, driver, getState, office } = phone
  const getTrips = () => getState().tripWorkflow
  await drawScreen(phone, <WorkflowNav onBack={() => {}} onForm={() => {}} />)

  // Records what is written and keeps the long dump out of the test output.
  const write = vi.spyOn(systemConsole, 'write').mockReturnValue()
  await press('DUMP DUMMY CONFIG')
  // The second argument of the write is the text. It splits into exactly two parts, since the JSON
  // has no line breaks of its own.
  const [title, json] = write.mock.calls[0][1].split('\n')
  expect(title).toBe('Config1:')
  const { version, ...payload } = JSON.parse(json)
  await office.dispatchTrip({ ...driver, payload })
  // The trip was dispatched at the office, so the phone syncs before the button tries to start it.
  await dispatch(forceSync(Object.values(SyncResources)))

  await press('START NEXT TRIP')
  await waitFor(() => getTrips().activeWorkflow?.status === 'ACTIVE')
  await press('START DRIVING')
  const refusal = 'startDriving: trip is not ready for the upcoming drive step yet'
  // The screen catches the refusal and only logs it, so the log is the place to look. The trip
  // stays active, which lets END TRIP be tried next.
  await waitFor(() => phone.lines.some(line => line.includes(refusal)))
  await press('END TRIP')
  await waitFor(() => getTrips().activeWorkflow?.status !== 'ACTIVE')
})
