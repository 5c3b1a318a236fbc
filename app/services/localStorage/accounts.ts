import { Carrier } from 'app/models/profile/Carrier'
import { User } from 'app/models/profile/User'
import { findModels } from './queries'
import { saveInPlace, saveModel } from './records'

/** Stores a carrier. One from the backend replaces the stored one with the same backend ID. */
export function saveCarrier(carrier: Carrier) {
  return saveInPlace(carrier, findCarrierByRemoteId)
}

export function getCarrier(id: number) {
  return findModels(Carrier).filter('id = @id', [id]).one()
}

export function findCarrierByRemoteId(remoteId: string) {
  return findModels(Carrier).filter('remoteId = @remoteId', [remoteId]).first()
}

export function saveUser(user: User) {
  return saveModel(user)
}

export function getUser(id: number) {
  return findModels(User).filter('id = @id', [id]).one()
}

/** With null, returns the driver who isn't on the backend yet. */
export function findUserByRemoteId(remoteId: string | null) {
  return findModels(User).filter('remoteId IS @remoteId', [remoteId]).oneOrNone()
}
