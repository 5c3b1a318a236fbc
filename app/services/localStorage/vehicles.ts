import { assert } from 'app/core/assert'
import { Device } from 'app/models/vehicle/Device'
import { Vehicle } from 'app/models/vehicle/Vehicle'
import { withoutMark } from 'app/models/vehicle/VIN'
import { findModels } from './queries'
import { saveInPlace } from './records'

export function getAllVehiclesForCarrier(carrierId: number) {
  return findModels(Vehicle).filter('carrierId = @carrierId', [carrierId])
}

export function getVehicleByVin(carrierId: number, vin: string | null) {
  return findModels(Vehicle)
    .filter('vin = @vin', [vin && withoutMark(vin)])
    .filter('carrierId = @carrierId', [carrierId])
    .first()
}

/** Stores a vehicle. One from the backend replaces the carrier's vehicle with the same VIN. */
export function saveVehicle(vehicle: Vehicle) {
  const { carrierId, vin } = vehicle
  assert(carrierId !== null, 'vehicle.carrierId is required')
  return saveInPlace(vehicle, () => getVehicleByVin(carrierId, vin))
}

export function getAllDevicesForCarrier(carrierId: number) {
  return findModels(Device).filter('carrierId = @carrierId', [carrierId])
}

/** Finds a carrier's record of a module. If the module changed carriers, each of them has one. */
export function getDeviceByUID(
  carrierId: number | null,
  { productName, serialNumber }: Pick<Device, 'productName' | 'serialNumber'>,
) {
  return findModels(Device)
    .filter('carrierId IS @carrierId', [carrierId])
    .filter('productName = @productName AND serialNumber = @serialNumber', [
      productName,
      serialNumber,
    ])
    .first()
}

export function getDeviceByRemoteId(carrierId: number, remoteId: string) {
  return getAllDevicesForCarrier(carrierId).filter('remoteId = @remoteId', [remoteId]).first()
}

/** Stores a module. A new one that the backend knows replaces its earlier record. */
export function saveDevice(device: Device) {
  return saveInPlace(device, () => getDeviceByUID(device.carrierId, device))
}
