/*
 * Tests a form from its template to its submission: which fields are shown, how the focus moves,
 * what is validated, which answers are sent, and when a question about the arrival time comes up.
 * Most tests build a small form with `open`, from field descriptions and the XML of each page, and
 * pass its pages on to the function under test. Times are fixed instants, so a timestamp tells
 * whether an answer counts as unchanged.
 */
import { describe, expect, test } from 'vitest'
import { TripWorkflowWaypoint } from '../tripWorkflow/TripWorkflowWaypoint'
import { openForm } from './ActiveForm'
import { checkArrival } from './arrivalWindow'
import { buildSubmission } from './buildSubmission'
import { findNextInput, findShownFields, isViewHidden, listTextInputs } from './shownFields'
import { type FormFieldConfig, TripWorkflowForm } from './TripWorkflowForm'
import { listErrors, MISSING_FIELDS, validatePages } from './validatePages'

const at = (time: string) => Temporal.Instant.from(`2024-03-10T${time}Z`)

/**
 * Wraps each string of `pages` in a page of its own. The given initial values override those that
 * the fields compute from an empty context, and may name fields that the form doesn't describe.
 */
function open(fields: FormFieldConfig[], initialValues: object, ...pages: string[]) {
  const template = `<Form title="A" totalPages="1">${pages.map(page => `<Page pageNumber="1">${page}</Page>`).join('')}</Form>`
  const form = TripWorkflowForm.fromConfig({ name: 'a', fields, template })
  const values = { ...form.getInitialValues({}), ...initialValues }
  return openForm(form, values, { initializationTime: at('12:00') })
}
const text = (name: string, more = {}) => ({ name, type: 'text', ...more })

// The two attributes aren't exact opposites: the text 'no' counts as truthy for the first, while
// 'No' counts as falsey for the second.
test.each([
  [{ hideOnTruthyFieldValue: 'a' }, [true, 'no', 1], [false, '', 0, null]],
  [{ hideOnFalseyFieldValue: 'a' }, [false, 'No', 0, '', null, undefined], [true, 'maybe', 5]],
])('a view with %j is hidden only by certain values', (hiding, hidden, shown) => {
  const attributes = { hideOnTruthyFieldValue: null, hideOnFalseyFieldValue: null, ...hiding }
  const isHidden = (values: object) => isViewHidden(attributes, values as never)
  expect([...hidden, ...shown].map(a => isHidden({ a }))).toEqual([
    ...hidden.map(() => true),
    ...shown.map(() => false),
  ])
  // A missing key differs from a key with the value undefined: the latter hides the view under
  // `hideOnFalseyFieldValue`, the former doesn't.
  expect(isHidden({})).toBe(false)
})

test('a template can hide a field only if its initial value is valid', () => {
  const { pages, initialValues, validFields } = open(
    [text('optional'), text('filled', { required: true }), text('empty', { required: true })],
    { filled: 'x' },
    ['optional', 'filled', 'empty', 'unknown']
      .map(name => `<TextInput name="${name}" displayMode="hidden"/>`)
      .join(''),
  )
  // The field `optional` is valid without a value and `filled` has one, so both stay hidden. The
  // field `empty` lacks its required value and `unknown` isn't described by the form, so both are
  // shown despite the template.
  const shown = findShownFields(pages[0].elements, { values: initialValues, validFields })
  expect([...shown.keys()]).toEqual(['empty', 'unknown'])
})

test('the return key moves through the text fields that can take the focus', () => {
  const input = (name: string) => `<TextInput name="${name}"/>`
  const page = `${input('a')}<View><View>${input('b')}</View>${input('c')}</View><Switch name="s"/>${input('d')}`
  const inputs = listTextInputs(open([], {}, page).pages[0].elements)
  // Takes and returns positions in `inputs`, where a to d are 0 to 3. The numbers in `open` are
  // the inputs that can take the focus. No next input gives -1.
  const lead = (from: number, ...open: number[]) =>
    inputs.indexOf(
      findNextInput(inputs, inputs[from], input => open.includes(inputs.indexOf(input)))!,
    )
  // From a the focus goes to b, or to c if b is closed. From c it skips the switch to d, and after
  // d it doesn't wrap around to a.
  expect([lead(0, 0, 1, 2, 3), lead(0, 0, 2, 3), lead(2, 0, 1, 2, 3), lead(3, 0, 1)]).toEqual([
    1, 2, 3, -1,
  ])
})

test('only visible fields up to the current page are validated', () => {
  const form = open(
    [
      text('a', { required: true }),
      { name: 'b', type: 'bool', required: true },
      text('c', { required: true }),
      text('d', { validator: ['number', 'Not a number.'] }),
      text('e', { required: true }),
    ],
    {},
    '<TextInput name="a"/><Switch name="b"/>',
    `<View hideOnFalseyFieldValue="b"><View><TextInput name="c"/></View></View>
     <TextInput name="d"/>`,
    '<TextInput name="e"/>',
  )
  // Pages count from 1 here, so the default of 2 covers the first two pages and leaves out the
  // required field e on the third.
  const validate = (values: object, page = 2) => validatePages(form, page, values as never)
  // With b unset, the view around c is hidden, so c isn't missed. The unset switch is no error
  // either, and the empty d passes because it is optional.
  expect(validate({ a: '1', b: null, d: '' })).toEqual({})
  const errors = validate({ a: '', b: true, d: 'x' })
  // Now b is true, which shows c and makes it count as missing along with a. Both share one
  // message in the list below.
  expect(errors[MISSING_FIELDS]).toMatchObject({ errorFields: ['a', 'c'] })
  expect(listErrors(errors)).toEqual(['One or more required fields are missing.', 'Not a number.'])
  expect(Object.keys(validate({ a: '', b: true, d: 'x' }, 1))).toEqual(['a', MISSING_FIELDS])
})

describe('the answer', () => {
  const [null_, empty, five] = [null, '', 5]
  const [page1, start] = [at('13:00'), at('12:00')]
  // Each row holds the tag, the type, the initial value, the input, the expected answer and its
  // expected timestamp. The instant `start` marks an answer equal to the default, and `page1` a
  // changed one. A float in a text field loses its currency sign and commas but stays text, so
  // '$1,284.50' becomes '1284.50', while the type text keeps it as typed. Clearing a field that
  // began as '' gives '' again, so it still counts as unchanged.
  test.each([
    ['TextInput', 'float', five, undefined, 5, start],
    ['TextInput', 'float', five, five, 5, start],
    // A number that the driver types is sent as text.
    ['TextInput', 'float', five, '5', '5', page1],
    ['TextInput', 'float', null_, '$1,284.50', '1284.50', page1],
    ['TextInput', 'text', null_, '$1,284.50', '$1,284.50', page1],
    ['TextInput', 'text', 'x', null_, null, page1],
    ['TextInput', 'text', empty, null_, '', start],
    ['TextInput', 'text', null_, ' 24 ', '24', page1],
    // Text is no photo, because it could be the path of any file.
    ['TextInput', 'file', null_, '/a', null, start],
    ['TextInput', 'file', '/a', undefined, null, start],
    ['Switch', 'bool', null_, undefined, false, start],
    ['Switch', 'bool', true, null_, false, page1],
    ['VehicleInput', 'int', null_, '7', 7, page1],
    // The initial value was copied from a text field.
    ['StatePicker', 'int', '7', '7', 7, start],
  ])(
    'of a %s with the type %s, with the initial value %j and the input %j, is %j',
    (tag, type, first, value, answer, timestamp) => {
      const form = open([{ name: 'a', type }], { a: first }, `<${tag} name="a"/><Text value="b"/>`)
      const { initialValues } = form
      // An undefined input leaves the key out, as for a field that the driver never touched.
      const values = value === undefined ? {} : { a: value }
      const submission = buildSubmission(form, { values, initialValues, leftAt: [page1] })
      expect(submission).toMatchObject({ name: 'a', responses: { a: { type, value: answer } } })
      expect(submission.responses.a).toMatchObject({ timestamp, pristine: timestamp === start })
    },
  )
})

// In the stop's zone, five hours behind UTC on this date, the window runs from 13:00:40 to 15:00.
// The start is cut to the whole minute, so 13:00 is still accepted. The carrier's zone is passed
// as UTC, which would shift every bound if it were used instead of the stop's.
test('the driver is asked about a time outside the arrival window of the stop', () => {
  const stop = new TripWorkflowWaypoint({
    id: 'w',
    timezone: 'US/Eastern',
    minArrivalAt: Temporal.Instant.from('2021-03-05T18:00:40Z'),
    maxArrivalAt: Temporal.Instant.from('2021-03-05T20:00Z'),
  })
  const element =
    '<View><TimeWindowWarning dateField="d" timeField="t" timeDescription=" delivery time "/></View>'
  const ask = (t: string | null, waypoint: TripWorkflowWaypoint | null = stop, changed = 't') =>
    checkArrival({ ...open([], {}, element), waypoint }, changed, { d: '2021-03-05', t }, 'UTC')
  expect(ask('12:59:00')).toEqual({
    fields: ['d', 't'],
    text: 'The delivery time you entered, 03/05/21 12:59pm, is outside the arrival time window for the stop, between 03/05/21 1:00pm EST and 03/05/21 3:00pm EST. Would you like to continue?',
  })
  expect(ask('15:01:00')?.text).toContain('3:01pm')
  // No question comes up at either bound, without a time, without a start of the window, without a
  // stop, or after a change to an unrelated field.
  expect([
    ask('13:00:00'),
    ask('15:00:00'),
    ask(null),
    ask('12:59:00', stop.clone({ minArrivalAt: null })),
    ask('12:59:00', null),
    ask('12:59:00', stop, 'other'),
  ]).toEqual(Array(6).fill(null))
})
