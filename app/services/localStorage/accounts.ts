import { Carrier } from 'app/models/Carrier'
import { User } from 'app/models/User'
import { findModels } from './queries'
import { saveModel } from './records'

export function saveCarrier(carrier: Carrier) {
  return saveModel(carrier)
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
