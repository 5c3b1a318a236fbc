/*
 * Defines the trip's forms as a record keyed by form type, built once when the module loads. Parts
 * that several forms need are constants or small functions at the top; createForm only reads them,
 * so the same part can appear in many forms. Most fields take their defaults from the part
 * helpers: numbers, dates and times are required, while text is optional unless stated. Within one
 * form a field name should appear once, except for boxes that answer one question, because
 * createForm keeps a single field per name. A second array of parts makes a second page, as in the
 * accident form.
 */
import type { FormConfig } from 'app/models/forms/TripWorkflowForm'
import {
  ascii,
  box,
  createForm,
  flag,
  from,
  number,
  type Part,
  pick,
  row,
  say,
  sized,
  text,
  time,
} from './parts'
import { TripFormTypes } from './tripFormTypes'

/**
 * Text fields are optional by default. This is passed alone, or spread into a larger object when
 * autofill or a validator is needed too.
 */
const required = { required: true }

/**
 * Optional, and the minimum length of 0 lets an empty value meet the length check. The upper limit
 * is 32 characters, and the text must be ascii.
 */
const trailer = text('trailer_number', 'Trailer Number', {
  autofill: from('trailer_info'),
  validator: sized('Trailer number', 0, 32),
})
/**
 * Adds only the autofill path, so the defaults of number still apply: the value is required and
 * cannot be negative.
 */
const odometer = number('odometer', 'Odometer', { autofill: from('vehicle.odometer') })
/**
 * Uses the defaults of number throughout, as the piece count does: a required float of at least
 * zero.
 */
const weight = number('weight', 'Weight')
const pieces = number('piece_count', 'Piece Count')
/**
 * The keyboard type is an attribute of the input in the XML. The field itself carries nothing but
 * its name, type and required.
 */
const cellNumber = text('cell_number', 'Cell Number', required, { keyboardType: 'phone-pad' })
/**
 * Every box has its own name, unlike the boxes of a yes or no question, so each is a separate
 * field and several can be checked. Their value defaults to "true", which gives them the type
 * bool. None is required. The list is spread into a page because it holds several parts.
 */
const damagedUnits = [
  say('What is affected?'),
  box('power_unit', 'Power Unit'),
  box('trailer', 'Trailer'),
  box('tires', 'Tires'),
]

/**
 * The field is called "description" whatever the title says, so a form can use this once. The
 * title serves as the label and starts the validator's message: the detention form's call with
 * "Reason", false and 3 gives an optional field that is labeled Reason and has three lines.
 */
const describe = (title: string, isRequired = true, lines = 4) =>
  text('description', title, { required: isRequired, validator: ascii(title) }, { lines })

/** Where the truck is, for people who come to help. */
const place: readonly Part[] = [
  text('street', 'Street or Highway'),
  text('exit', 'Nearest Exit'),
  pick('direction', 'Road Direction', {
    'Select a direction': '',
    North: 'N',
    Northeast: 'NE',
    Northwest: 'NW',
    South: 'S',
    Southeast: 'SE',
    Southwest: 'SW',
    East: 'E',
    West: 'W',
  }),
  text('location', 'Location', { autofill: from('location.description') }),
  text(
    'location_details',
    'Location Details',
    { validator: ascii('Location details') },
    { lines: 3 },
  ),
]

/**
 * Makes one row with two fields, both required because time makes them so. The name is a prefix:
 * "eta" and "ETA" give eta_date, labeled "ETA Date", and eta_time, labeled "ETA Time". Four of
 * these fit in the detention form because their prefixes differ.
 */
const moment = (name: string, title: string) =>
  row(time(`${name}_date`, `${title} Date`, 'date'), time(`${name}_time`, `${title} Time`, 'time'))

/**
 * The autosubmit flag ends up in the form's config, not in its XML. Without a title or an icon in
 * the options, the name doubles as the title and the Form element has no icon attribute. The
 * template shows two inputs, but the config lists just vehicle_name.
 */
const submittedByItself = (name: string) =>
  createForm(name, { autosubmit: true }, [
    text('vehicle_name', 'Vehicle Name', { required: true, validator: ascii('Vehicle name') }),
    // This input isn't a field.
    { ...text('trailer_number', 'Trailer Number'), fields: [] },
  ])

/** A form for each kind of document that a trip can ask for. */
export const testTripForms: Readonly<Record<string, FormConfig>> = {
  [TripFormTypes.ReportWeight]: createForm('Report Weight', { icon: 'weighStation' }, [
    text('ticket_number', 'Scale Ticket Number', {
      ...required,
      validator: ascii('Scale ticket number'),
    }),
    number('fee', 'Fee'),
    number('steer_weight', 'Steer Weight'),
    number('drive_weight', 'Drive Weight'),
    number('trailer_weight', 'Trailer Weight'),
    number('gross_weight', 'Gross Weight'),
  ]),
  [TripFormTypes.ReportDetention]: createForm('Report Detention', { icon: 'warehouse' }, [
    moment('arrival', 'Arrival'),
    moment('start', 'Start'),
    moment('finish', 'Finish'),
    moment('departure', 'Departure'),
    row(time('loading_time', 'Loading Time', 'time', {}, { is24Hour: true })),
    describe('Reason', false, 3),
  ]),
  [TripFormTypes.CargoDamage]: createForm('Cargo Damage', { icon: 'cargo' }, [
    text('product_name', 'Product Name', required),
    number('product_quantity', 'Product Quantity'),
    box('damaged', 'Damaged'),
    box('shortage', 'Shortage'),
    describe('Description'),
  ]),
  [TripFormTypes.TractorTrailerVerification]: createForm(
    'Tractor/Trailer Verification',
    { icon: 'truck' },
    [
      text('tractor_number', 'Tractor Number', {
        ...required,
        autofill: from('vehicle.power_unit_number'),
        validator: sized('Tractor number', 1, 10),
      }),
      trailer,
    ],
  ),
  [TripFormTypes.EquipmentStatus]: createForm('Equipment Status', { icon: 'towTruck' }, [
    trailer,
    odometer,
    ...damagedUnits,
    describe('Description', false),
  ]),
  [TripFormTypes.SecurementRepairReplace]: createForm(
    'Securement Repair/Replace',
    { icon: 'truck' },
    [
      flag('facility_visit', 'Did you visit a facility?'),
      text('terminal', 'Terminal'),
      row(
        time('date', 'Date', 'date', { autofill: from('date') }),
        time('time', 'Time', 'time', { autofill: from('time') }),
      ),
      describe('Items Repaired or Replaced'),
    ],
  ),
  [TripFormTypes.Emergency]: createForm('Emergency', { icon: 'towTruck' }, [
    flag('medical', 'Do you need medical assistance?'),
    flag('police', 'Do you need law enforcement?'),
    ...place,
  ]),
  [TripFormTypes.Accident]: createForm(
    'Accident',
    { icon: 'towTruck' },
    [
      number('vehicle_count', 'Vehicles Involved'),
      number('people_count', 'People Involved'),
      number('injured_count', 'People Injured'),
      number('fatality_count', 'Fatalities'),
      number('witness_count', 'Witnesses'),
      describe('Description'),
    ],
    [cellNumber, ...place],
  ),
  [TripFormTypes.ReportBreakdown]: createForm(
    'Report Breakdown',
    { icon: 'towTruck' },
    [
      flag('emergency', 'Is this an emergency?'),
      flag('loaded', 'Is the trailer loaded?'),
      trailer,
      odometer,
      ...damagedUnits,
      row(text('tire_size', 'Tire Size'), text('tire_location', 'Tire Location')),
      describe('Description'),
    ],
    [cellNumber, ...place],
  ),
  [TripFormTypes.FinishedLoading]: createForm(
    'Finished Loading',
    { icon: 'cart' },
    [trailer, weight, pieces, odometer],
    [
      say('Will you arrive on time?'),
      box('on_time', 'Yes', 'true', { type: 'bool', required: true }),
      box('on_time', 'No', 'false', { type: 'bool', required: true }),
      moment('eta', 'ETA'),
    ],
  ),
  [TripFormTypes.Departed]: createForm('Departed', { icon: 'truck' }, [
    text('pro_number', 'Pro Number', {
      ...required,
      autofill: from('config.pro_number'),
      validator: sized('Pro number', 0, 20),
    }),
    text('bill_of_lading', 'Bill of Lading', {
      ...required,
      autofill: from('shipping_info'),
      validator: sized('Bill of lading', 0, 40),
    }),
    odometer,
  ]),
  [TripFormTypes.Empty]: createForm('Empty', { icon: 'warehouse' }, [
    trailer,
    text('pro_number', 'Pro Number', {
      ...required,
      autofill: from('pro_number'),
      validator: sized('Pro number', 0, 20),
    }),
    weight,
    pieces,
    number(
      'fuel_level',
      'Fuel Level (0 to 8)',
      {
        validator: [
          'all',
          ['integer', ['min_value', 0], ['max_value', 8]],
          'Fuel level must be an integer between 0 and 8.',
        ],
      },
      'int',
    ),
    odometer,
  ]),
  [TripFormTypes.Arrival]: submittedByItself('Arrival'),
  [TripFormTypes.EndTrip]: submittedByItself('End Trip'),
}
