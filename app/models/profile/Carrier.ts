import { pick } from 'app/core/pick'
import { isTimeOfDay, isTimeZone } from 'app/core/time/zone'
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
    timezone: Types.TIME_ZONE({ backendName: 'timezone' }),
    /** When each log day starts. */
    startTime: Types.TIME_OF_DAY({
      columnName: 'startTimeOfDay',
      backendName: 'start_time_of_day',
    }),
    featureFlags: Types.LISTOF(Types.STR(), { backendName: 'feature_flags' }),
  },
}) {
  /** Reads the backend's data. Missing values come from `known`, the phone's current copy. */
  static fromBackend(data: object, known: Carrier | null = null) {
    const carrier = new Carrier(Model.valuesFromBackend(data, Carrier))
    const { timezone, start_time_of_day } = data as Record<string, unknown>
    const kept = sharedFields
      .filter(({ options }) => !(options.backendName! in data))
      .map(({ name }) => name as keyof Carrier)
    // Log days can't be calculated with an invalid time zone or start time, so keep the known one.
    if (!isTimeZone(timezone)) kept.push('timezone')
    if (!isTimeOfDay(start_time_of_day)) kept.push('startTime')
    return known ? carrier.clone(pick(known, kept)) : carrier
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

  isFeatureEnabled(flag: string) {
    return this.featureFlags.includes(flag)
  }

  /** Returns the date of the log day that contains the instant. */
  getDateForTime(time: Temporal.Instant) {
    return LogDate.at(time, this)
  }
}

const sharedFields = Object.values(Carrier.fields).filter(({ options }) => options.backendName)
