/*
 * Builds sample forms as constants while the module loads, so importers share the same objects.
 * Each createForm call takes a name, options and one array of parts per page, and returns the
 * template XML together with the list of fields. The macro form and the form of other controls
 * have one page; the test form has two, so its template says totalPages 2. A validator passed to
 * number replaces the default check for negative values, which is why the ones here state the
 * minimum of 0 again.
 */
import type { FormConfig } from 'app/models/forms/TripWorkflowForm'
import {
  ascii,
  atLeastZero,
  box,
  control,
  createForm,
  flag,
  number,
  pick,
  row,
  say,
  showIf,
  sized,
  text,
  time,
} from './parts'

/**
 * Returns three parts, so callers spread the result into a page. Both boxes carry the same name,
 * and createForm keeps one field per name, the one from the last box; options such as required
 * must therefore match on both. The values Y and N aren't "true", so box gives the field the type
 * text instead of bool. For pickup_on_time the XML gets a Text and two Checkbox elements, but the
 * form gets a single required text field.
 */
const yesOrNo = (name: string, question: string) => [
  say(question),
  box(name, 'Yes', 'Y', { required: true }),
  box(name, 'No', 'N', { required: true }),
]

/** Forms like those that a carrier sends to get reports in a fixed format. */
export const macroTestForms: readonly FormConfig[] = [
  createForm('Macro-01-v12', { title: 'Macro 01\nPickup Report', icon: 'cart' }, [
    text('pay_number', 'Pay Number', { required: true, validator: sized('Pay number', 0, 8) }),
    ...yesOrNo('pickup_on_time', 'Will the pickup be on time?'),
    ...yesOrNo('delivery_on_time', 'Will the delivery be on time?'),
    number('tire_chains', 'Number of Tire Chains', {
      validator: [
        'all',
        ['number', ['min_value', 0]],
        'The number of tire chains cannot be negative.',
      ],
    }),
    text('pickup_city', 'Pickup City', { required: true, validator: sized('Pickup city', 0, 15) }),
    text('pickup_state', 'Pickup State', {
      required: true,
      validator: sized('Pickup state', 2, 2),
    }),
    row(
      time('appointment_date', 'Appointment Date', 'date'),
      time('appointment_time', 'Appointment Time', 'time'),
    ),
    text('explanation', 'Explanation', { validator: sized('Explanation', 0, 76) }, { lines: 3 }),
  ]),
]

/** A form with the controls that the other test forms lack. */
export const OtherControlsForm = createForm('Other Controls', { icon: 'inspection' }, [
  control('PhotoScanner', { name: 'photo', title: 'Photo' }, 'file', { required: true }),
  control('VehicleInput', { name: 'vehicle', title: 'Vehicle' }, 'object_ref', {
    autofill: 'vehicle.object_ref',
  }),
  control('StatePicker', { name: 'state', title: 'State', country: 'US' }),
  control('TimezonePicker', { name: 'timezone', title: 'Timezone' }),
  control(
    'DateTimePicker',
    { name: 'moment', title: 'Moment', mode: 'datetime', timezoneFromField: 'timezone' },
    'datetime',
  ),
  flag('has_seal', 'Is there a seal?'),
  showIf('has_seal', text('seal', 'Seal Number', { required: true })),
  control('TextInput', {
    name: 'copy',
    title: 'Seal Number on the Paper',
    defaultValueFromField: 'seal',
  }),
])

/** A form with most kinds of controls. */
export const TestTaskForm = createForm(
  'Test Form',
  { icon: 'configuration' },
  [
    row(time('date', 'Date', 'date'), time('time', 'Time', 'time')),
    say('Please check what you have loaded.'),
    text('vehicle', 'Vehicle Name', { required: true, validator: ascii('Vehicle name') }),
    text('trailer', 'Trailer Number', { validator: ascii('Trailer number') }),
    number('weight', 'Weight', { validator: atLeastZero('Weight') }),
    number(
      'piece_count',
      'Piece Count',
      {
        validator: [
          'all',
          ['integer', ['min_value', 0]],
          'Piece count must be an integer of at least 0.',
        ],
      },
      'int',
    ),
    flag('responsibility', 'I take responsibility for the load.'),
  ],
  [
    say('How bad is the damage?'),
    box('damage', 'Totaled', 'totaled', { required: true }),
    box('damage', 'Heavy', 'heavy', { required: true }),
    box('damage', 'Light', 'light', { required: true }),
    pick(
      'loading_dock',
      'Loading Dock',
      { 'Select a dock': '', North: 'north', South: 'south' },
      {
        required: true,
      },
    ),
    box('confirmation', 'Everything above is true.', 'true', { required: true }),
    text('comment', 'Comment', { validator: sized('Comment', 4, 60) }, { lines: 3 }),
  ],
)
