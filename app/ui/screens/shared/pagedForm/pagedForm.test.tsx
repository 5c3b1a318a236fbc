// @vitest-environment happy-dom
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setDocumentSchemes, setupDocumentForReview, startDocument } from 'app/actions/document'
import { TASK_STARTED } from 'app/actions/tripWorkflow'
import { setSelectedVehicle } from 'app/actions/vehicleSearch'
import { addWizard } from 'app/actions/wizard'
import { openForm } from 'app/models/forms/ActiveForm'
import { FormResponse } from 'app/models/forms/FormResponse'
import type { FormFieldConfig } from 'app/models/forms/TripWorkflowForm'
import { Document, DocumentScheme, TripWorkflowForm, Vehicle } from 'app/models/ModelRegistry'
import { TripWorkflowWaypoint } from 'app/models/tripWorkflow/TripWorkflowWaypoint'
import { imagePicker } from 'app/platform/imagePicker'
import { CameraRefusedError } from 'app/platform/imagePicker/types'
import { act } from 'react'
import { documentSchemes } from 'simulation/backend/seed/documentSchemes'
import { loadDummyForm, macroTestForms, TestTaskForm, testTripForms } from 'simulation/testForms'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import {
  drawScreen,
  findControls,
  getName,
  press,
  see,
  type,
  waitFor,
} from 'simulation/testing/screen'
import { expect, test, vi } from 'vitest'
import { PagedForm } from '.'

const missing = 'One or more required fields are missing.'
/**
 * Required, so a form built with it refuses to submit or turn the page while the field is empty.
 */
const text = (name: string) => ({ name, type: 'text', required: true })

type Phone = Awaited<ReturnType<typeof startPhoneWithDriver>>

/** Shows the open form. Returns a function that submits it and returns the answers. */
async function draw(phone: Phone, props: Partial<Parameters<typeof PagedForm>[0]> = {}) {
  // The spread props come last, so a test can replace either mock. A test that passes its own
  // onSubmit can't use the returned function, which would wait forever for a call to this mock.
  const onSubmit = vi.fn()
  await drawScreen(phone, <PagedForm onCancel={vi.fn()} onSubmit={onSubmit} {...props} />)
  return async () => {
    await press('SUBMIT')
    // Submitting is asynchronous, so the answers are only read once the callback has run.
    await waitFor(() => onSubmit.mock.calls.length === 1, 'the submission')
    // Reads the first stored document, so this suits tests that submit a single one.
    const { responses } = phone.getState().documents.documents[0]
    // Pairs each value with its pristine flag: a typed answer reads ['112.4', false], an untouched
    // empty one [null, true].
    return Object.fromEntries(
      responses.map(({ name, value, pristine }) => [name, [value, pristine]]),
    )
  }
}

async function start(scheme: DocumentScheme) {
  const phone = await startPhoneWithDriver()
  // The scheme has to be in the store first, because startDocument is only given its remoteId.
  phone.dispatch(setDocumentSchemes([scheme]))
  await phone.dispatch(startDocument(scheme.remoteId!))
  // The scheme travels with the phone, so that a test can start or review another document of the
  // same kind.
  return { ...phone, scheme }
}

const startWith = (fields: FormFieldConfig[], page: string) => {
  // With a single page, the form offers SUBMIT at once and no test has to press CONTINUE.
  const template = `<Form title="Paper" totalPages="1"><Page pageNumber="1">${page}</Page></Form>`
  return start(new DocumentScheme({ remoteId: 's', category: 'a.b', template, fields }))
}

/**
 * The destructuring depends on the order of the seeds: the fuel receipt comes first, the bill of
 * lading second.
 */
const [fuelReceipt, billOfLading] = documentSchemes.map(scheme =>
  DocumentScheme.fromBackend({ ...scheme, id: scheme.category }),
)

test('a fuel receipt contains what was typed, and its photo', async () => {
  const phone = await start(fuelReceipt)
  writeFileSync(join(phone.folder, 'photo.jpg'), 'the receipt')
  const submit = await draw(phone)
  await type('Gallons', '112.4')
  await type('Amount in USD', '412.77')
  await press('SCAN')
  await press('Take Photo')
  // Opening the scanner again and cancelling must not lose the first photo, which is why a path is
  // still expected below.
  await press('SCAN AGAIN')
  await press('Cancel')
  // Taken before submitting, while the document is still the active one.
  const { initializationTime } = phone.getState().documents.activeDocument!
  expect(await submit()).toMatchObject({
    gallons: ['112.4', false],
    amount: ['412.77', false],
    receipt: [{ fileId: null, path: expect.stringMatching(/^docImg__/) }, false],
    comment: [null, true],
  })
  const [{ responses }] = phone.getState().documents.documents
  // The last response is expected to carry the time at which the document was initialized, not the
  // time of submission.
  expect(responses.at(-1)!.timestamp).toEqual(initializationTime)
})

// Each row gives the first count, further steps, and the expected answers. In the second row,
// going back and changing 24 to 26 moves the untouched default along, so delivered is ['26',
// true]. In the third row, 20 was typed by hand, so changing loaded to 22 leaves delivered at
// ['20', false].
test.each([
  ['24', [], '24', ['24', true]],
  ['24', ['BACK', '26', 'CONTINUE'], '26', ['26', true]],
  ['24', ['20', 'BACK', '22', 'CONTINUE'], '22', ['20', false]],
])('delivered pieces default to %s loaded, then %j', async (first, steps, loaded, delivered) => {
  const submit = await draw(await start(billOfLading))
  let field = 'Pieces loaded'
  for (const step of [first, 'CONTINUE', ...steps]) {
    // Counts contain no capital letters, so '24' is typed, whereas 'BACK' is pressed.
    if (!/[A-Z]/.test(step)) await type(field, step)
    else {
      await press(step)
      // Keeps track of the page that is showing, so that the next count goes into that page's
      // input.
      field = step === 'BACK' ? 'Pieces loaded' : 'Pieces delivered'
    }
  }
  expect(await submit()).toEqual({
    loaded: [loaded, false],
    damaged: [false, true],
    damage: [null, true],
    delivered,
  })
})

test('a half-filled document continues in a new window', async () => {
  const phone = await start(billOfLading)
  // Calls drawScreen directly, because draw doesn't hand out the function that closes the window.
  const close = await drawScreen(phone, <PagedForm onCancel={vi.fn()} onSubmit={vi.fn()} />)
  await type('Pieces loaded', '24')
  await press('CONTINUE')
  await type('Pieces delivered', '20')
  await close()
  const submit = await draw(phone)
  // The helper presses SUBMIT straight away, so this also needs the new window to open on the
  // second page, where the first one was left.
  expect(await submit()).toMatchObject({ loaded: ['24', false], delivered: ['20', false] })
  const [{ responses }] = phone.getState().documents.documents
  // The time of an answer must still be an Instant after the move to another window, not a string.
  expect(responses[0].timestamp).toBeInstanceOf(Temporal.Instant)
})

test('a form that is opened while the previous one closes starts empty', async () => {
  const phone = await start(billOfLading)
  const close = await drawScreen(phone, <PagedForm onCancel={vi.fn()} onSubmit={vi.fn()} />)
  await type('Pieces loaded', '24')
  // The order matters: the new document starts while the old window is still drawn, and only then
  // does that window close. Its 24 must not end up in the new document.
  await phone.dispatch(startDocument(phone.scheme.remoteId!))
  await close()
  await draw(phone)
  const field = await waitFor(() => document.querySelector('input'))
  expect(field.value).toBe('')
})

test('a double tap only turns one page, and neither submits nor closes the form', async () => {
  const phone = await start(billOfLading)
  await draw(phone)
  await type('Pieces loaded', '24')
  for (const [name, step] of [
    ['CONTINUE', 'STEP 2 OF 2'],
    ['BACK', 'STEP 1 OF 2'],
  ]) {
    // Looked up once and clicked twice, so the second tap hits the same element even if the page
    // has turned in between.
    const button = await waitFor(() => findControls().find(found => getName(found) === name))
    // Separate act calls let React apply the first tap before the second one arrives.
    await act(async () => button.click())
    await act(async () => button.click())
    await see(step)
  }
  await press('CONTINUE')
  await see('STEP 2 OF 2')
  // The active scheme is still set, so the extra taps have neither submitted nor closed the
  // document.
  expect(phone.getState().documents).toMatchObject({ activeDocumentSchemeId: expect.anything() })
})

test('a document that the driver closes while it is being saved only closes once', async () => {
  const phone = await startWith([text('note')], '<TextInput name="note" title="Note"/>')
  const [onCancel, onSubmit] = [vi.fn(), vi.fn()]
  await drawScreen(phone, <PagedForm onCancel={onCancel} onSubmit={onSubmit} />)
  await type('Note', 'Dock 4')
  // Transactions run one at a time, so the document has to wait for this one.
  let release = () => {}
  // Hands the promise's resolve to the test, which thereby decides when the blocking transaction
  // ends.
  const pause = new Promise<void>(resolve => {
    release = resolve
  })
  const transaction = phone.db.dispatch(() => pause)
  await press('SUBMIT')
  // The save is still queued behind the held transaction when the driver cancels.
  await press('CANCEL')
  release()
  await transaction
  await waitFor(() => phone.getState().documents.documents.length === 1, 'the document')
  // The document is stored all the same, but only onCancel has run. Calling onSubmit too would
  // close the form a second time.
  expect([onCancel, onSubmit].map(({ mock }) => mock.calls.length)).toEqual([1, 0])
})

test('a field that an answer reveals has to be filled in', async () => {
  const submit = await draw(await start(billOfLading))
  await type('Pieces loaded', '24')
  await press('Damaged')
  // Ticking the box has revealed another required field, so the page must not turn yet.
  await press('CONTINUE')
  await see(missing)
  await type('What is damaged', 'a box')
  await press('CONTINUE')
  expect(await submit()).toMatchObject({ damage: ['a box', false] })
})

test('a stored document shows its answers and requires nothing', async () => {
  const phone = await start(billOfLading)
  const answer = (name: string, value: unknown) => new FormResponse({ type: 'text', name, value })
  const responses = [answer('loaded', '24'), answer('delivered', '20')]
  await phone.dispatch(setupDocumentForReview(new Document({ responses }), phone.scheme))
  await draw(phone, { forReview: true })
  await see('REVIEW Bill of Lading')
  // A new document would have to say whether something is damaged.
  await press('CONTINUE')
  await see('STEP 2 OF 2')
  const field = document.querySelector('input')!
  // The stored 20 has to win over the default, which would copy the 24 from the pieces loaded.
  expect([field.value, field.readOnly]).toEqual(['20', true])
})

test('an invalid stored date is shown unchanged', async () => {
  const picker = '<DateTimePicker name="day" title="Day" mode="date"/>'
  const phone = await startWith([{ name: 'day', type: 'date' }], picker)
  // A number is no valid date, and the screen has to show it as it is rather than fail or leave
  // the field empty.
  const responses = [new FormResponse({ type: 'date', name: 'day', value: 1234 })]
  await phone.dispatch(setupDocumentForReview(new Document({ responses }), phone.scheme))
  await draw(phone, { forReview: true })
  await see('1234')
})

test('a time is shown in the time zone of the field that the form names', async () => {
  const picker = '<DateTimePicker name="at" title="At" mode="datetime" timezoneFromField="zone"/>'
  const phone = await startWith([text('zone'), { name: 'at', type: 'datetime' }], picker)
  const responses = [
    new FormResponse({ type: 'text', name: 'zone', value: 'Pacific/Honolulu' }),
    new FormResponse({ type: 'datetime', name: 'at', value: '2024-03-10T12:05:00Z' }),
  ]
  await phone.dispatch(setupDocumentForReview(new Document({ responses }), phone.scheme))
  await draw(phone, { forReview: true })
  // Honolulu is ten hours behind UTC all year, so 12:05 UTC becomes 2:05 AM on the same day.
  await see('2:05 AM Mar 10, 2024')
})

test('a checkbox is checked if its field defaults to the same number', async () => {
  // Both boxes share one name, so they are two possible answers to the same question.
  const boxes = ['1', '2'].map(value => `<Checkbox name="dock" text="${value}" value="${value}"/>`)
  // The field is an int while the default and the boxes' values are strings, so both sides have to
  // be understood as the same number.
  await draw(await startWith([{ name: 'dock', type: 'int', default: '2' }], boxes.join('')))
  const ticked = findControls('[role=checkbox][aria-checked=true]')
  expect(ticked.map(getName)).toEqual(['2'])
})

test.each([2, 3, 4])('%d fields that default to each other settle on one value', async count => {
  const names = Array.from({ length: count }, (_, index) => `f${index + 1}`)
  const controls = names.map((name, index) => {
    // Closes the ring: with three fields, f1 copies f2, f2 copies f3 and f3 copies f1.
    const source = names[(index + 1) % count]
    return `<TextInput name="${name}" title="${name}" defaultValueFromField="${source}"/>`
  })
  // Each field starts with its own name as its default, so the test can tell whose value has
  // spread.
  const fields = names.map(name => ({ name, type: 'text', default: name }))
  const submit = await draw(await startWith(fields, controls.join('')))
  const getValues = () => [...document.querySelectorAll('input')].map(({ value }) => value)
  // Polls, because the values may need several renders to settle. With three fields, all of them
  // end up as 'f3', the last field's own default.
  await expect.poll(getValues).toEqual(names.map(() => names.at(-1)))
  await type('f1', 'new')
  await expect.poll(getValues).toEqual(names.map(() => 'new'))
  // Even f1, the one that was typed in, is expected to count as pristine here.
  expect(await submit()).toEqual(Object.fromEntries(names.map(name => [name, ['new', true]])))
})

const testForms = [...Object.values(testTripForms), ...macroTestForms, TestTaskForm]

// Forms that submit themselves are left out, because the test presses SUBMIT on its own.
test.each(testForms.filter(form => !form.autosubmit))('$name collects all answers', async form => {
  const phone = await startPhoneWithDriver()
  await phone.dispatch(loadDummyForm('s', form, false))
  const submit = await draw(phone)
  const typed: Record<string, string> = {}
  const { pages } = phone.getState().documents.activeDocument!
  // Looks at the form as a whole, so a form with a required field must have one on every page.
  // Otherwise the wait for the message below would fail.
  const isRequired = form.fields!.some(field => field.required)
  for (const page of pages) {
    const isLast = page === pages.at(-1)
    // Tries to leave the page while it is empty, which has to be refused.
    if (isRequired) {
      await press(isLast ? 'SUBMIT' : 'CONTINUE')
      await see(missing)
      if (isLast) await press('OK')
    }
    // Prompts take a moment to close.
    await waitFor(() => findControls().some(found => /SUBMIT|CONTINUE/.test(getName(found))))
    for (const control of findControls('input:not([type=checkbox]), textarea')) {
      const name = getName(control)
      // Remembers what was typed under the control's name, to look for it among the answers at the
      // end.
      typed[name] = name.startsWith('Fuel') ? '8' : name === 'Comment' ? '4242' : '42'
      await type(name, typed[name])
    }
    // If several checkboxes answer the same question, the last one counts.
    for (const box of findControls('[role=checkbox]')) await act(async () => box.click())
    // Collects the names before pressing anything, because each press opens a picker and changes
    // the controls on the screen.
    for (const name of findControls().map(getName)) {
      // An unanswered picker has ', Select ' in its name. Other controls are skipped.
      if (!/, Select /.test(name)) continue
      await press(name)
      // Date and time pickers are confirmed with the value they offer, while the lists need an
      // entry by name.
      if (/date|time/.test(name)) await press('Confirm')
      else await press(name.includes('dock') ? 'North' : 'Southwest')
    }
    if (!isLast) await press('CONTINUE')
  }
  const answers = Object.values(await submit()).map(([value]) => value)
  // Only the typed texts are compared. Boxes and pickers are operated, but their answers aren't
  // checked.
  expect(answers).toEqual(expect.arrayContaining(Object.values(typed)))
})

test('a vehicle is only replaced by one that the driver confirms', async () => {
  const vehicle =
    '<VehicleInput name="truck" title="Truck"/><VehicleInput name="other" title="Other"/>'
  const fields = ['truck', 'other'].map(name => ({ name, type: 'object_ref' }))
  const phone = await startWith(fields, vehicle)
  phone.dispatch(addWizard('vehicleSearch'))
  const confirm = (cmvPowerUnitNumber: string) => () =>
    phone.dispatch(setSelectedVehicle(new Vehicle({ cmvPowerUnitNumber })))
  let search = confirm('T1')
  // Looks up search at each press, so the steps below can change what the search results in
  // without drawing the form again.
  const submit = await draw(phone, { onVehicle: () => search() })
  await press('Truck: none')
  // Stands for a search that ends without a vehicle, which must leave T1 in place.
  search = () => phone.dispatch(setSelectedVehicle(null))
  // The control's name includes its current vehicle, so finding this one also proves that T1 was
  // filled in.
  await press('Truck: T1')
  search = confirm('T2')
  await press('Other: none')
  await see('T2')
  // T2 went to the field whose search was opened last, and the truck kept T1.
  expect(await submit()).toMatchObject({
    truck: [{ displayName: 'T1', type: 'Vehicle' }, false],
    other: [{ displayName: 'T2' }, false],
  })
})

test('the driver sees why a photo failed', async () => {
  const phone = await startWith([{ name: 'a', type: 'file' }], '<PhotoScanner name="a"/>')
  await draw(phone)
  const takePhoto = vi.spyOn(imagePicker, 'takePhoto')
  for (const [error, message] of [
    [new CameraRefusedError(), 'The camera cannot be used.'],
    [new Error('no image'), 'This picture cannot be read.'],
  ] as const) {
    // Rejects a single call, so each round gets its own error.
    takePhoto.mockRejectedValueOnce(error)
    await press('Scan Document')
    await press('Take Photo')
    await see(message)
    await press('DISMISS')
  }
  // The picker is a shared object, so the spy has to go before another test takes a photo.
  takePhoto.mockRestore()
})

test("an arrival time outside the stop's window can be taken back", async () => {
  const phone = await startPhoneWithDriver()
  const controls = ['date', 'time'].map(
    mode =>
      `<DateTimePicker name="${mode}" title="ETA ${mode}" mode="${mode}" placeholder="none"/>`,
  )
  const form = TripWorkflowForm.fromConfig({
    name: 'eta',
    fields: [text('date'), text('time')],
    template: `<Form title="ETA" totalPages="1"><Page pageNumber="1">${controls.join('')}
      <TimeWindowWarning dateField="date" timeField="time"/></Page></Form>`,
  })
  // The stop accepts arrivals from 13:00 to 15:00 UTC on 5 March 2021.
  const [minArrivalAt, maxArrivalAt] = ['13', '15'].map(hour =>
    Temporal.Instant.from(`2021-03-05T${hour}:00Z`),
  )
  const waypoint = new TripWorkflowWaypoint({ id: 'w', minArrivalAt, maxArrivalAt })
  const activeForm = openForm(form, { date: null, time: null }, { waypoint })
  // Puts the open form into the store directly, so the test needs no whole workflow around it.
  phone.dispatch({ type: TASK_STARTED, taskId: 't', activeForm })
  await draw(phone, { forTripWorkflow: true })
  // Confirms whatever each picker offers, which has to lie outside the window for the warning to
  // appear. Both controls must be empty beforehand, since they are found by their placeholder.
  const enter = async () => {
    for (const mode of ['date', 'time']) {
      await press(`ETA ${mode}, none`)
      await press('Confirm')
    }
    await see('is outside the arrival time window')
  }
  const isEmpty = () => findControls().map(getName).includes('ETA date, none')
  await enter()
  await press('CANCEL')
  // This only looks at the date, but entering both again below fails unless the time was cleared
  // as well.
  await expect.poll(isEmpty).toBe(true)
  await enter()
  await press('CONTINUE')
  // Continuing keeps the unusual time, so the placeholder must not come back.
  expect(isEmpty()).toBe(false)
})
