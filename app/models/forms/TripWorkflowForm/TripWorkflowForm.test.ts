/*
 * Checks a form from its configuration to the verdict on its answers: parsing the XML template,
 * working out initial values, converting values to field types and running validators. The helpers
 * build forms with just a template or just fields, so that each test deals with one of these
 * parts.
 */
import { expect, test } from 'vitest'
import { coerce, type FormConfig, type FormFieldConfig, TripWorkflowForm } from '.'

const parse = (template: string) => TripWorkflowForm.fromConfig({ name: 'F', template }).template
const form = (content: string) => `<Form title="T" totalPages="1">${content}</Form>`
/**
 * The cast lets a test leave out parts that the type demands, such as a field's name.
 */
const withFields = (...fields: Partial<FormFieldConfig>[]) =>
  TripWorkflowForm.fromConfig({ name: 'F', fields } as FormConfig)

test('a template is parsed into a tree of elements', () => {
  const template = parse(
    form(`
      <Page pageNumber="1">
        <View flushWithOtherElements="Yes" borderWidth="1.5"><Text value="a &lt; b"/></View>
        <Picker name="side">
          <Picker.items><Picker.Item label="Left" value="L"/><Picker.Item label="R" value=""/></Picker.items>
        </Picker>
        <DateTimePicker name="d" mode="date" is24Hour="maybe"/>
      </Page>`),
  )
  // Attributes arrive converted, so `totalPages` is a number, and an optional attribute that is
  // absent is null.
  expect(template?.attributes).toEqual({ title: 'T', totalPages: 1, icon: null })
  // Arrays must match in length here, so the line breaks between the elements must not turn up as
  // children. "Yes" is read as true, whereas "maybe" is no flag and gives null. The slot
  // `Picker.items` appears as the attribute `items`, not among the children.
  expect(template?.children).toMatchObject([
    {
      tagName: 'Page',
      isContainer: true,
      attributes: { pageNumber: 1, pageTitle: null },
      children: [
        {
          attributes: { flushWithOtherElements: true, borderWidth: 1.5, direction: null },
          children: [{ tagName: 'Text', isContainer: false, attributes: { value: 'a < b' } }],
        },
        { attributes: { items: [{ attributes: { value: 'L' } }, { attributes: { value: '' } }] } },
        { attributes: { mode: 'date', is24Hour: null } },
      ],
    },
  ])
})

// The element `constructor` makes sure that a name inherited by every object isn't taken for an
// element type.
test.each([
  ['<Page pageNumber="1"/>', 'root element must be a Form'],
  ['<constructor/>', 'unsupported element type=constructor'],
  ['<Form title="T"/>', 'totalPages is required on element type=Form'],
  [form('<Checkbox name="a"/>'), 'value is required on element type=Checkbox'],
  [form('<Picker name="a"/>'), 'items is required on element type=Picker'],
  [
    form('<Picker name="a"><Picker.items x="1"/></Picker>'),
    'no attributes are supported on slot=Picker.items',
  ],
  [form('<Picker name="a"><Picker.Item/></Picker>'), 'slot=Picker.Item is not recognized'],
  [form('<Text value="a" size="9"/>'), 'unsupported attribute=size on element type=Text'],
  [form('<Text value="a"><View/></Text>'), 'non-container cannot have children'],
  [form('<!-- a -->'), 'unsupported node=#comment'],
  [form('<![CDATA[a]]>'), 'unsupported node=#cdata-section'],
  // Stray text is reported before errors in the elements next to it, and these before the parent's.
  [form('<Wrong/> a b '), 'text nodes are not supported, invalid value=a b'],
  ['<Form><Page/></Form>', 'pageNumber is required on element type=Page'],
  ['<Form title="<T>"/>', /^Unescaped '<' not allowed in attributes values$/],
  ['<Form title="T"totalPages="1"/>', /^attribute space is required/],
  ['', 'missing root element'],
])('the template %s is rejected', (xml, message) => {
  expect(() => parse(xml)).toThrow(message)
})

test('initial values come from the context, or else from the default of the field', () => {
  const vehicle = { remoteId: '7', displayName: 'T7', type: 'Vehicle' }
  // The empty odometer counts as no value, so `miles` falls back to its default "5", converted to
  // the number 5.
  const context = { driver: { first: 'Ann', last: 'Lee' }, odometer: '', vehicle: { ref: vehicle } }
  const text = { type: 'text', default: 'none' }
  const fields = [
    { name: 'name', ...text, autofill: `\${driver.first} \${driver.last}!` },
    { name: 'part', ...text, autofill: `\${driver.first}\${driver.middle}` },
    { name: 'unknown', ...text, autofill: `No. \${trailer.number}` },
    { name: 'fixed', ...text, autofill: 'as it is' },
    { name: 'miles', type: 'int', default: '5', autofill: `\${odometer}` },
    { name: 'vehicle', type: 'object_ref', autofill: 'vehicle.ref' },
    { name: 'empty', type: 'float' },
  ]
  // A missing middle name leaves a gap in `part`, because the first name was found. In `unknown`
  // the only placeholder has no value, so the whole text is dropped for the default, including
  // "No. ". A reference field takes a bare path and gets the object itself.
  expect(withFields(...fields).getInitialValues(context)).toEqual({
    name: 'Ann Lee!',
    part: 'Ann',
    unknown: 'none',
    fixed: 'as it is',
    miles: 5,
    vehicle,
    empty: null,
  })
})

// Whole numbers are cut off, not rounded, so "12.7" gives 12. The offset counts for times: 09:30
// at -05:00 is 14:30 UTC. A missing flag is null, not false, and an unknown type gives null.
test.each([
  ['ON', 'bool', true],
  ['off', 'bool', false],
  ['maybe', 'bool', null],
  [undefined, 'bool', null],
  ['12.7', 'int', 12],
  ['abc', 'int', null],
  ['12.7', 'float', 12.7],
  ['2024-03-10 09:30:00-05:00', 'datetime', Temporal.Instant.from('2024-03-10T14:30Z')],
  ['abc', 'datetime', null],
  ['abc', 'nonsense', null],
])('%s converted to the type %s is %s', (value, type, result) => {
  expect(coerce(value, type)).toEqual(result)
})

test('an amount may have a dollar sign, and commas between the thousands', () => {
  const form = withFields({ name: 'usd', type: 'float', validator: ['monetary', false, 'Bad'] })
  const check = (usd: string) => form.validateResponses({ usd }).errors.usd
  // In "1,28" the comma isn't followed by three digits, so the amount is rejected.
  expect(['$1,284.50', '1284.50', '1,28'].map(check)).toEqual([undefined, undefined, 'Bad'])
})

test('the answers to a form are checked by the validators of its fields', () => {
  const required = withFields(
    { name: 'gal', type: 'float', required: true, validator: ['min_value', 0, 'Too low'] },
    { name: 'def', type: 'bool', required: true },
  )
  // False is an answer, so the required switch isn't missing. The text "-1" is compared as a
  // number with the minimum of 0.
  expect(required.validateResponses({ gal: '-1', def: false })).toEqual({
    missing: [],
    errors: { gal: 'Too low' },
  })
  // A field without an answer is listed as missing and gets the general text in place of its
  // validator's own message.
  expect(required.validateResponses({})).toEqual({
    missing: ['gal', 'def'],
    errors: { gal: 'Required.', def: 'Required.' },
  })

  // `all` needs every nested validator to pass and `any` needs one. `pick_field` checks the answer
  // to another field, here `code`, but reports the error on its own field.
  const optional = withFields(
    { name: 'note', type: 'text', validator: ['all', ['ascii', ['max_length', 3]], 'Bad note'] },
    { name: 'code', type: 'text', validator: ['any', [['regex', '^A'], 'number']] },
    { name: 'other', type: 'text', validator: ['pick_field', 'code', ['equals', 'A']] },
  )
  // Blank answers to optional fields skip the validators: an empty `code` would otherwise fail the
  // pattern.
  expect(optional.validateResponses({ note: ' ', code: '', other: null }).errors).toEqual({})
  // "long" has four characters where three are allowed. "B" neither starts with "A" nor is a
  // number, and without a message of its own, `any` shows that of the pattern. `other` fails
  // because `code` isn't "A"; its own "x" plays no part.
  expect(optional.validateResponses({ note: 'long', code: 'B', other: 'x' })).toEqual({
    missing: [],
    errors: {
      note: 'Bad note',
      code: 'Value does not match the required pattern.',
      other: 'Must equal pre-defined value.',
    },
  })
})

test.each([
  [{ type: 'text' }, 'fields require a name'],
  [{ name: 'a' }, 'fields require a type'],
  [{ name: 'a', type: 'text', validator: 'numeric' }, 'unsupported validator named=numeric'],
])('a form with the field %j is rejected', (field, message) => {
  // Mistakes in a field come to light when the form is built, before there are any answers to
  // check.
  expect(() => withFields(field)).toThrow(message)
})

test('a form name that is a number is converted to text', () => {
  const config = { name: 7 as unknown as string, template: null }
  expect(TripWorkflowForm.fromConfig(config).name).toBe('7')
})
