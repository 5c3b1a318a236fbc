/*
 * Turns the canned reports into stored models for the current carrier and driver. One storage
 * operation first finds or adds the vehicles, then builds and saves the reports, which need the
 * IDs of those vehicles.
 */
import { withBusyFlag } from 'app/actions/busy'
import { assert } from 'app/core/assert'
import type { StorageOperation } from 'app/core/database'
import { getLogger } from 'app/core/logging'
import { type Carrier, DVIR, type User, Vehicle } from 'app/models/ModelRegistry'
import { DVIRVehicle } from 'app/models/vehicleInspection/DVIRParts'
import { saveDVIR } from 'app/services/localStorage/dvirs'
import { getVehicleByVin, saveVehicle } from 'app/services/localStorage/vehicles'
import { cannedDVIRCarrier, cannedDVIRs, cannedDVIRVehicles } from './cannedDVIRs'

const logger = getLogger('app.actions.debug')

type CannedDVIR = (typeof cannedDVIRs)[number]

/** Stores five old inspection reports, one for each step that a report goes through. */
export const loadDummyDVIRs = () =>
  withBusyFlag('LOADING DUMMY DVIRS', async ({ db, getState }) => {
    const { carrier, user } = getState()
    assert(carrier && user, 'user or carrier missing')
    logger.debug(`Saving ${cannedDVIRs.length} dummy DVIRs`)
    await db.dispatch(async tx => {
      const vehicles = new Map<string, Vehicle>()
      for (const values of cannedDVIRVehicles) {
        // The key is the canned remote ID, because a vehicle found by VIN may have another one,
        // such as '7' instead of 'vehicle:2'. The lookup below relies on this.
        vehicles.set(values.remoteId, await tx.dispatch(getOrAddVehicle(values, carrier)))
      }
      for (const canned of cannedDVIRs) {
        const vehicle = vehicles.get(canned.vehicle.remoteId)!
        await tx.dispatch(saveDVIR(createDVIR(canned, vehicle, carrier, user)))
      }
    })
  })

const getOrAddVehicle =
  (values: (typeof cannedDVIRVehicles)[number], carrier: Carrier): StorageOperation<Vehicle> =>
  async tx => {
    const stored = await tx.dispatch(getVehicleByVin(carrier.id!, values.vin))
    // A vehicle that the phone already has is used unchanged; the canned values count only for an
    // unknown VIN.
    return stored ?? tx.dispatch(saveVehicle(new Vehicle({ ...values, carrierId: carrier.id })))
  }

function createDVIR(canned: CannedDVIR, vehicle: Vehicle, carrier: Carrier, user: User) {
  // The signatures are taken out because the model has its own fields for them. values still holds
  // the canned vehicle, so the spread must stay ahead of the vehicle field that replaces it.
  const { reporting, support, followup, inspectedAt, ...values } = canned
  // Reports with the driver's name belong to the driver.
  const identify = ({ remoteId, signature }: CannedDVIR['reporting']) => {
    const isUser = signature.firstName === user.firstName && signature.lastName === user.lastName
    // A user without a remote ID falls back to the canned one.
    return (isUser && user.remoteId) || remoteId
  }
  // createdAt equals the time of the reporting signature in all five reports, as in dvir:1:
  // inspected at 05:40, signed at 05:50. A missing support or follow-up leaves its fields
  // undefined.
  return new DVIR({
    ...values,
    inspectedAt,
    createdAt: inspectedAt.add({ minutes: 10 }),
    userId: user.id,
    carrierId: carrier.id,
    vehicleId: vehicle.id,
    carrier: cannedDVIRCarrier.clone({ remoteId: carrier.remoteId }),
    vehicle: DVIRVehicle.fromVehicle(vehicle, canned.vehicle.odometer),
    reportingUserRemoteId: identify(reporting),
    reportingSignature: reporting.signature,
    supportSignature: support?.signature,
    followupUserRemoteId: followup && identify(followup),
    followupSignature: followup?.signature,
  })
}
