import { assert } from 'app/core/assert'
import { type TripWorkflow, TripWorkflowEvent } from 'app/models/ModelRegistry'
import { type AnyRecord, Model } from 'app/models/RecordBase'
import type { State } from 'app/types'

type EventValues = ConstructorParameters<typeof TripWorkflowEvent>[0]

/** The given values of a new event. The others come from the trip, the truck and the driver. */
export type NewTripEvent = Partial<Omit<EventValues, 'id' | 'properties'>> &
  Pick<EventValues, 'type'> & { properties?: AnyRecord | Record<string, unknown> }

/** Builds the next event of the workflow, with the latest one as its parent. */
export function buildTripWorkflowEvent(
  workflow: TripWorkflow,
  { device, eld, user, vehicle }: State,
  { properties = {}, ...given }: NewTripEvent,
): TripWorkflowEvent {
  assert(
    (given.latitude == null) === (given.longitude == null),
    'both (or neither) of "latitude" and "longitude" may be in props',
  )
  assert(user?.remoteId, 'event is missing field=createdBy')
  const isKnown = given.latitude == null && eld.hrLatitude !== null
  return new TripWorkflowEvent({
    tripWorkflowId: workflow.id,
    hash: crypto.randomUUID(),
    parentHash: workflow.localEventHash,
    createdAt: Temporal.Now.instant(),
    createdBy: user.remoteId,
    loggerRemoteId: device.connectedTo?.remoteId,
    vehicleRemoteId: vehicle?.remoteId,
    vehicleOdometer: vehicle?.vehicleMiles,
    configVersion: workflow.config.version,
    ...given,
    ...(isKnown && { latitude: eld.hrLatitude, longitude: eld.hrLongitude }),
    properties: Model.isInstance(properties) ? Model.serialize(properties) : properties,
  })
}
