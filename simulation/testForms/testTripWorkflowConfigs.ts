/*
 * Assembles a sample trip as plain data and deserializes it into a TripWorkflowConfig while the
 * module loads. The pieces refer to each other by ID: routes lead to waypoints, tasks name the
 * waypoints where they apply and the tasks that they follow, so renaming an ID means changing
 * every reference. Form tasks take their title and properties from testTripForms. The helpers at
 * the end are function declarations because the task list calls them before the place where they
 * are written.
 */
import { Model } from 'app/models/RecordBase'
import { TripWorkflowConfig } from 'app/models/tripWorkflow/TripWorkflowConfig'
import { TripWorkflowEventTypes } from 'app/models/tripWorkflow/tripWorkflowConstants'
import { testTripForms } from './tripForms'
import { TripFormTypes, TripTaskIcons } from './tripFormTypes'

const { TRIP_STARTED, TASK_COMPLETED } = TripWorkflowEventTypes

/**
 * Shared by both waypoints and the trip's context, so that they agree.
 */
const proNumber = '7730-4418'
const timezone = 'US/Central'
/**
 * Read once, so the arrival limits stay fixed however long the program runs. If the module loads
 * at 10:00 UTC, the first stop must be reached by 12:00 and the second between 12:00 and 14:00.
 */
const now = Temporal.Now.instant()
const inHours = (hours: number) => now.add({ hours }).toString()

const contact = { name: 'Rosa Lindqvist', phone_number: '816-555-0142' }
const routing_properties = { vehicle_type: 'tractor', ferries: false, hazmat: 'none' }

// The simulated drive "trip" stops at both.
const waypoints = [
  {
    id: 'wp-1',
    marker: 'pickup',
    title: 'Bluestem Warehouse',
    description: 'Bluestem Warehouse, dock side',
    address: {
      business_name: 'Bluestem Warehouse',
      street: '2200 Packers Road',
      city: 'Kearney',
      state: 'MO',
      zipcode: '64060',
    },
    timezone,
    location: { latitude: 39.36825, longitude: -94.47578, radius: 500 },
    contact,
    max_arrival_at: inHours(2),
    dispatch_notes: 'Check in at the gate, then wait for a dock.',
    dispatch_properties: [
      { title: 'PARKING', value: 'Along the north fence' },
      { title: 'LOAD NUMBER', value: 'L-20911' },
      { title: 'DETENTION FREE TIME', value: '2 hours' },
      { title: 'COMMODITY', value: 'Canned tomatoes' },
      { title: 'pieces', value: '1140' },
      { title: 'hazmat', value: 'no' },
    ],
    customer_notes: 'No pets on the yard.\nSafety vests are required.\nThe scale is behind dock 9.',
    customer_hours: 'Mon-Sat 5am to 9pm',
    pro_number: proNumber,
  },
  {
    id: 'wp-2',
    marker: 'dropoff',
    title: 'Cold Creek Grocers',
    description: 'Cold Creek Grocers, store 12',
    address: {
      business_name: 'Cold Creek Grocers',
      street: '18 Orchard Street',
      city: 'Smithville',
      state: 'MO',
      zipcode: '64089',
    },
    timezone,
    location: { latitude: 39.3688, longitude: -94.57756 },
    contact,
    min_arrival_at: inHours(2),
    max_arrival_at: inHours(4),
    customer_notes: 'Ring twice at the back door.',
    customer_hours: 'Daily 6am to 10pm',
    pro_number: proNumber,
  },
]

/**
 * The order of the spreads matters. The describing helpers set required to false and the category
 * to "issue"; tripTask comes later and overrides both with true and "trip". Reversed, the trip's
 * own tasks would turn into optional issues. For the same reason requires_vehicle is set after the
 * spreads. Entries that call describeForm alone keep the defaults and have no on_events. Task-2
 * names task-1 in after_task_ids, and task-5 names task-4.
 */
const tasks = [
  {
    ...describeTask('task-1', 'Trip Configuration', TripTaskIcons.TripConfiguration),
    ...tripTask('trip', TRIP_STARTED),
    requires_vehicle: true,
    type: 'trip_config',
    properties: { form_name: 'Trip Configuration' },
  },
  {
    ...describeTask('task-2', 'Vehicle Inspection Report', TripTaskIcons.DVIR),
    ...tripTask('trip', TASK_COMPLETED),
    after_task_ids: ['task-1'],
    requires_vehicle: true,
    type: 'dvir',
    properties: {
      form_name: 'Vehicle Inspection Report',
      uneditable_fields: ['vehicle_id', 'vehicle_odometer', 'inspected_at', 'location'],
    },
  },
  {
    ...describeForm('task-4', TripFormTypes.FinishedLoading, TripTaskIcons.FinishedLoading),
    ...tripTask('waypoint', TASK_COMPLETED),
    at_waypoint_ids: ['wp-1'],
  },
  {
    ...describeForm('task-5', TripFormTypes.Departed, TripTaskIcons.Departed),
    ...tripTask('waypoint', TASK_COMPLETED),
    after_task_ids: ['task-4'],
    at_waypoint_ids: ['wp-1'],
  },
  {
    ...describeForm('task-7', TripFormTypes.Empty, TripTaskIcons.Empty),
    ...tripTask('waypoint', TASK_COMPLETED),
    at_waypoint_ids: ['wp-2'],
  },
  describeForm('report-breakdown', TripFormTypes.ReportBreakdown, TripTaskIcons.Breakdown),
  describeForm('cargo-damage', TripFormTypes.CargoDamage, TripTaskIcons.Cargo),
  describeForm('emergency', TripFormTypes.Emergency, TripTaskIcons.Emergency),
  describeForm('accident', TripFormTypes.Accident, TripTaskIcons.TractorAccident),
  describeForm('report-detention', TripFormTypes.ReportDetention, TripTaskIcons.Detention),
  describeForm('equipment-status', TripFormTypes.EquipmentStatus, TripTaskIcons.TractorStatus),
  describeForm('report-weight', TripFormTypes.ReportWeight, TripTaskIcons.Weight),
  describeForm(
    'tractor-trailer-verification',
    TripFormTypes.TractorTrailerVerification,
    TripTaskIcons.TractorVerification,
  ),
  describeForm(
    'securement-repair-replace',
    TripFormTypes.SecurementRepairReplace,
    TripTaskIcons.Securement,
  ),
]

/**
 * Deserialized once on import, so every importer works with the same config instance.
 */
export const testTripWorkflowConfigs = {
  /** A trip from a warehouse to a store. */
  Config1: Model.deserialize(
    {
      version: 1,
      route_plan: {
        routes: [
          { id: 'route-1', to_waypoint_id: 'wp-1', routing_properties },
          { id: 'route-2', to_waypoint_id: 'wp-2', routing_properties },
        ],
      },
      waypoints,
      tasks,
      context: { cmv_power_unit_number: 'PL-204', trailer_number: '53-118', pro_number: proNumber },
    },
    TripWorkflowConfig,
  ),
}

/** Describes a task with a form. */
function describeForm(id: string, form: string, icon: string) {
  // The form must be a key of testTripForms. For an unknown key this is undefined, and reading its
  // name on the next line throws while the module loads. The form is referenced, not copied.
  const properties = testTripForms[form]
  return { ...describeTask(id, properties.name!, icon), type: 'form', properties }
}

function describeTask(id: string, title: string, icon: string) {
  // Keeps the first character and lowers the rest, so "Tractor/Trailer Verification" becomes
  // "Tractor/trailer verification". The title must not be empty, since title[0] would then add the
  // word "undefined".
  const description = title[0] + title.slice(1).toLowerCase()
  // Defaults for an optional issue; callers override them by spreading or setting properties
  // afterwards.
  const common = { display_category: 'issue', required: false, requires_location: false }
  return { id, title, description, icon, ...common, requires_vehicle: false }
}

/**
 * Wraps both arguments in lists, and has to be spread after a describing helper to take effect.
 */
function tripTask(unique: string, onEvent: string) {
  return { required: true, display_category: 'trip', unique: [unique], on_events: [onEvent] }
}
