import { Carrier } from 'app/models/profile/Carrier'
import { User } from 'app/models/profile/User'
import { findModels } from './queries'
import { saveInPlace, saveModel } from './records'

/** A carrier from the back-end takes the place of the one stored under the same back-end id. */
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

/** With null: the driver whom the back-end does not know yet. */
export function findUserByRemoteId(remoteId: string | null) {
  return findModels(User).filter('remoteId IS @remoteId', [remoteId]).oneOrNone()
}
