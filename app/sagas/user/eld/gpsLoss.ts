import { newStoredRecord } from 'app/actions/device'
import { getServices, putResolve } from 'app/core/tasks'
import { type Device, RawData } from 'app/models/ModelRegistry'
import { RawDataType } from 'app/models/vehicle/RawData'

/** A loss is saved in pieces of this length, so that little of it is missing if the app ends. */
const pieceMs = 60_000

export interface GpsLoss {
  startTime: number
  device: Device
}

/** Measures how long the position is missing while the truck is driving, and saves it in pieces. */
export function* followGpsLoss(loss: GpsLoss | null) {
  const { getState } = yield* getServices()
  const { device, vehicle } = getState()
  const { connectedTo } = device
  const now = Date.now()
  const isMoving = connectedTo !== null && connectedTo.id !== null && vehicle?.isInMotion
  const next = isMoving ? { startTime: now, device: connectedTo } : null
  if (!loss) return next
  const duration = now - loss.startTime
  if (isMoving && duration <= pieceMs) return loss
  const record = new RawData({
    type: RawDataType.GPSLoss,
    time: Temporal.Now.instant(),
    duration,
    isLive: true,
  })
  yield* putResolve(newStoredRecord(record, loss.device))
  return next
}
