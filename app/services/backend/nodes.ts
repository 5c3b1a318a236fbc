/*
 * Defines the sets of fields that the documents ask of the backend's objects. Most are plain
 * objects, to be spread into a larger set or wrapped in `object`, `node` or `nodes`; a few are
 * complete fields already. Fields outside `optional` are required wherever the set is used, so
 * moving one out of it makes answers without that field unusable.
 */
import {
  array,
  decimal,
  type Field,
  flag,
  integer,
  list,
  object,
  optional,
  record,
  text,
  texts,
} from './selection'

// What is asked of each kind of node, wherever it turns up.

export const carrierSummary = {
  id: text,
  ...optional({
    name: text,
    street_address: text,
    city: text,
    state: text,
    zipcode: text,
    dot_number: text,
    phone_number: text,
    timezone: text,
    start_time_of_day: text,
  }),
}

/**
 * `version` is what `getCarrier` compares with `version_gt`. Searches ask only for the summary,
 * which has no version.
 */
export const carrier = {
  ...carrierSummary,
  version: integer,
  ...optional({ feature_flags: texts }),
}

/**
 * The carrier isn't part of this set; `documents.ts` adds it where it is needed.
 */
export const driver = {
  id: text,
  version: integer,
  ...optional({
    email: text,
    first_name: text,
    last_name: text,
    created_at: text,
    state: text,
    license_number: text,
    phone_number: text,
    allow_yard_move: flag,
    allow_personal_conveyance: flag,
    exempt_from_hos_rules: flag,
    hos_rules_mode: text,
    duty_cycle_type: text,
    vehicle_type: text,
    ex_us_30_minute_break: flag,
    ex_us_24_hour_cycle_reset: flag,
    split_berth_enabled: flag,
    saved_devices: array,
    avatar_id: text,
    locked_to_app_install: object({ install_id: text }),
  }),
}

export const driverSummary = {
  id: text,
  ...optional({ first_name: text, last_name: text, email: text }),
}

/**
 * The cast on `quirks` changes only its static type. The value is still read as a `record`.
 */
export const vehicle = {
  id: text,
  version: integer,
  ...optional({
    created_at: text,
    vin: text,
    power_unit_number: text,
    has_auto_idle_pd: flag,
    quirks: record as Field<object>,
  }),
}

export const device = {
  id: text,
  version: integer,
  product_name: text,
  serial_number: text,
  ...optional({
    created_at: text,
    display_name: text,
    carrier: object({ id: text, ...optional({ name: text }) }),
  }),
}

/**
 * `payload` is left out because `getChangeRequest` does without it; the other documents add it
 * themselves, as optional or required.
 */
export const changeRequest = {
  id: text,
  created_at: text,
  min_date: text,
  type: text,
  status: text,
  ...optional({ source_sequence_no: integer }),
}

/**
 * Already wrapped in `optional`, so spread it into a set as it is.
 */
export const sequenceNumbers = optional({
  opened_sequence_no: integer,
  closed_sequence_no: integer,
})

export const actor = optional({
  id: text,
  role: text,
  first_name: text,
  last_name: text,
  email: text,
})

export const tripWorkflow = {
  id: text,
  status: text,
  ...optional({ created_at: text, should_start_at: text }),
}

export const tripWorkflowConfig = {
  ...optional({ created_at: text }),
  version: integer,
  payload: record,
}

/**
 * Unlike the sets around it, this is a finished list field. Use it as a value and don't spread it.
 */
export const tripWorkflowDrivers = list({
  ...optional({ status: text, driver: object(driverSummary) }),
})

/**
 * Asks only for the id of a related object. Its other fields take a query of their own, such as
 * `getVehicle`.
 */
const reference = object({ id: text })

/**
 * Only `hash` and `type` are required. The hash is also what `getTripWorkflowChangesWithEvents`
 * refers to when it asks for later events.
 */
export const tripWorkflowEvent = {
  hash: text,
  ...optional({
    parent_hash: text,
    merge_hash: text,
    config: object({ version: integer }),
    latitude: decimal,
    longitude: decimal,
    created_at: text,
    created_by: reference,
    task_id: text,
    waypoint_id: text,
    route_id: text,
    logger: reference,
    vehicle: reference,
    vehicle_odometer: decimal,
  }),
  type: text,
  ...optional({ properties: record }),
}

/**
 * Shared by the full scheme and the short one inside each document, so both describe a scheme
 * alike.
 */
const schemeSummary = optional({ category: text, title: text, description: text, icon: text })

export const documentScheme = {
  id: text,
  ...optional({ created_at: text, updated_at: text }),
  ...schemeSummary,
  ...optional({
    requires_location: flag,
    requires_vehicle: flag,
    is_archived: flag,
    default_sort_field: text,
    sortable_fields: array,
    fields: array,
    template: text,
  }),
}

/**
 * The embedded scheme has only its id and summary. Its `fields` and `template` come from
 * `getDocumentScheme` or `getDocumentSchemes`.
 */
export const document = {
  id: text,
  version: integer,
  ...optional({ created_at: text, updated_at: text }),
  scheme: object({ id: text, ...schemeSummary }),
  ...optional({
    latitude: decimal,
    longitude: decimal,
    logger: reference,
    vehicle: reference,
    vehicle_odometer: decimal,
    responses: array,
  }),
}
