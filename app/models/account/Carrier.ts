/*
 * Holds a carrier's settings and answers questions that depend on them. `fromBackend` builds the
 * record from the backend's data by way of each field's `backendName`. The feature getters all go
 * through `isFeatureEnabled`, which searches the list `featureFlags`, and `getDateForTime` passes
 * the whole carrier on to `LogDate`.
 */
import { LogDate } from '../log/LogDate'
import { Model, mapTable, Types } from '../RecordBase'

/** The motor carrier that the driver works for. */
export class Carrier extends mapTable({
  name: 'Carrier',
  tableName: 'carrier',
  fields: {
    id: Types.ID(),
    version: Types.INT({ backendName: 'version' }),
    remoteId: Types.STR({ backendName: 'id' }),
    name: Types.STR({ backendName: 'name' }),
    streetAddress: Types.STR({ backendName: 'street_address' }),
    city: Types.STR({ backendName: 'city' }),
    state: Types.STR({ backendName: 'state' }),
    phoneNumber: Types.STR({ backendName: 'phone_number' }),
    dotNumber: Types.STR({ backendName: 'dot_number' }),
    zipcode: Types.STR({ backendName: 'zipcode' }),
    timezone: Types.STR({ backendName: 'timezone' }),
    /** The time of day at which each log day begins, "HH:mm:ss". */
    startTime: Types.STR({
      columnName: 'startTimeOfDay',
      backendName: 'start_time_of_day',
      default: '00:00:00',
    }),
    featureFlags: Types.LISTOF(Types.STR(), { backendName: 'feature_flags' }),
  },
}) {
  static fromBackend(data: object) {
    return new Carrier(Model.valuesFromBackend(data, Carrier))
  }

  get isMessagingEnabled() {
    return this.isFeatureEnabled('twilio_driver_support_channel')
  }
  get isTripWorkflowEnabled() {
    return this.isFeatureEnabled('trip_workflow')
  }
  get isNavigationEnabled() {
    return this.isFeatureEnabled('navigation')
  }

  /**
   * The flag must match an entry exactly, including upper and lower case. A flag that isn't in the
   * list counts as off, so a misspelled name gives false and no error.
   */
  isFeatureEnabled(flag: string) {
    return this.featureFlags.includes(flag)
  }

  /** The date of the log day that holds the instant. */
  getDateForTime(time: Temporal.Instant) {
    return LogDate.at(time, this)
  }
}
