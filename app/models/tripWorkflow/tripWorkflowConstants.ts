/*
 * Holds the fixed names that the trip code compares and stores for statuses, events, steps,
 * prompts and icons.
 */
import { nameTable } from 'app/core/nameTable'

/**
 * Steps are followed only for Active and Completed. With another status, the progress stays at the
 * first step.
 */
export const TripWorkflowStatus = {
  Accepted: 'ACCEPTED',
  Active: 'ACTIVE',
  Canceled: 'CANCELED',
  Completed: 'COMPLETED',
  Rejected: 'REJECTED',
  Requested: 'REQUESTED',
} as const

/**
 * Only TASK_COMPLETED and TASK_SKIPPED count as task events when tripProgress assigns leftover
 * events to steps.
 */
export const TripWorkflowEventTypes = nameTable(
  'TRIP_STARTED',
  'TRIP_COMPLETED',
  'CONFIG_ACCEPTED',
  'CONFIG_REJECTED',
  'ROUTE_STARTED',
  'ROUTE_COMPLETED',
  'TASK_COMPLETED',
  'TASK_SKIPPED',
  'MERGE_EVENTS',
)

/**
 * The literal types tell the members of TripProgressStep apart, so comparing a step's type with
 * Drive gives access to fields such as routeId.
 */
export const TripStepTypes = { PreTrip: 'pretrip', Stop: 'stop', Drive: 'drive' } as const

/** What the dashboard asks the driver to do for a trip. */
export const TripTaskTypes = {
  NewTrip: 'newTrip',
  TripConfiguration: 'tripConfiguration',
  PreTripDVIR: 'preTripDvir',
  StartDriving: 'startDriving',
  Form: 'form',
  FuelUp: 'fuelUp',
  Arrival: 'arrival',
  EndTrip: 'endTrip',
} as const

/** The icons that a form's template can name. */
export const TripFormTemplateIcons = {
  Cargo: 'cargo',
  Cart: 'cart',
  Configuration: 'configuration',
  Inspection: 'inspection',
  Relay: 'relay',
  TowTruck: 'towTruck',
  Truck: 'truck',
  Warehouse: 'warehouse',
  WeighStation: 'weighStation',
} as const
