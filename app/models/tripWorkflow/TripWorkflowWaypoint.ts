import { omitAbsent } from 'app/core/omitAbsent'
import { isTimeZone } from 'app/core/time/zone'
import { Model, Types } from '../RecordBase'

export class TripWorkflowWaypointLocation extends Model.createType({
  name: 'TripWorkflowWaypointLocation',
  fields: {
    // Convert these to numbers: plans can contain text, and "+" would join it instead of adding.
    latitude: Types.NUMBER({ deserialize: Number }),
    longitude: Types.NUMBER({ deserialize: Number }),
    /** The radius of the geofence in feet. Null if the stop has no geofence. */
    radius: Types.NUMBER({ deserialize: Number }),
  },
}) {}

export class TripWorkflowWaypointAddress extends Model.createType({
  name: 'TripWorkflowWaypointAddress',
  fields: {
    name: Types.STR({ serializedName: 'business_name' }),
    street: Types.STR(),
    zipcode: Types.STR(),
    city: Types.STR(),
    state: Types.STR(),
  },
}) {}

export class TripWorkflowWaypointContact extends Model.createType({
  name: 'TripWorkflowWaypointContact',
  snakeCase: true,
  fields: { name: Types.STR(), phoneNumber: Types.STR() },
}) {}

/** A piece of information from the dispatcher, such as the load number. */
export class TripWorkflowWaypointDispatchProperty extends Model.createType({
  name: 'TripWorkflowWaypointDispatchProperty',
  fields: { title: Types.STR(), value: Types.STR() },
}) {}

/** A stop of a trip. */
export class TripWorkflowWaypoint extends Model.createType({
  name: 'TripWorkflowWaypoint',
  snakeCase: true,
  fields: {
    id: Types.STR({ required: true }),
    timezone: Types.STR(),
    location: Types.MODEL(TripWorkflowWaypointLocation),
    /** The kind of stop, such as "pickup". */
    marker: Types.STR(),
    title: Types.STR(),
    description: Types.STR(),
    address: Types.MODEL(TripWorkflowWaypointAddress),
    contact: Types.MODEL(TripWorkflowWaypointContact),
    dispatchNotes: Types.STR(),
    dispatchProperties: Types.LISTOF(TripWorkflowWaypointDispatchProperty),
    customerNotes: Types.STR(),
    customerHours: Types.STR(),
    proNumber: Types.STR(),
    /** The driver is expected to arrive between these times. */
    minArrivalAt: Types.DATETIME(),
    maxArrivalAt: Types.DATETIME(),
  },
}) {
  /** Returns the stop's time zone, or the carrier's if the stop's isn't known. */
  getZone(carrierZone: string): string {
    return isTimeZone(this.timezone) ? this.timezone : carrierZone
  }

  /** Returns the stop in the form that the navigation SDK takes. */
  toMapBridge() {
    const { id, title, location, address, dispatchNotes, customerNotes } = this
    // No truck stops at the equator: 0 means that the position is unknown.
    const position = location?.latitude ? location : null
    return {
      name: title || id,
      id,
      ...omitAbsent({
        latitude: position?.latitude,
        longitude: position?.longitude,
        city: address?.city,
        state: address?.state,
        streetAddress: address?.street,
        zip: address?.zipcode,
      }),
      note: dispatchNotes || customerNotes,
    }
  }
}
