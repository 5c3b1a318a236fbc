import { omitAbsent } from 'app/core/omitAbsent'
import { isTimeZone } from 'app/core/time/zone'
import { Model, Types } from '../RecordBase'

export class TripWorkflowWaypointLocation extends Model.createType({
  name: 'TripWorkflowWaypointLocation',
  fields: {
    // Plans may have them as text, which adds up to something else.
    latitude: Types.NUMBER({ deserialize: Number }),
    longitude: Types.NUMBER({ deserialize: Number }),
    /** Of the geofence, in feet; there is none without it. */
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

/** Something the dispatcher tells, such as the load number. */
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
    /** The driver is expected between these. */
    minArrivalAt: Types.DATETIME(),
    maxArrivalAt: Types.DATETIME(),
  },
}) {
  /** The stop's own time zone, unless nobody knows it. */
  getZone(carrierZone: string): string {
    return isTimeZone(this.timezone) ? this.timezone : carrierZone
  }

  /** A stop of the navigation SDK. */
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
