/*
 * Runs each combination of link and vehicle through `_fromState` and then `_toString`, for the
 * truck's motion and for the module, because the screen text depends on both steps.
 */
import { Device, Vehicle } from 'app/models/ModelRegistry'
import { expect, test } from 'vitest'
import { DeviceStatus, VehicleMotionStatus } from './connectionStatus'

const device = new Device({ productName: 'PT40' })
const syncing = device.clone({ syncProgress: { progress: 120, total: 480 } })
/**
 * One firmware entry is enough for `UpdatePending`, which still reads 'ONLINE'.
 */
const updatable = device.clone({ deviceInfo: { fwInfo: [{}] } })
const idle = { connectedTo: null, connectingTo: null, isSyncing: false }
const moving = new Vehicle({ isInMotion: true, isEngineRunning: true })

// The order of the checks matters: without a connected module, even a moving truck is 'UNKNOWN',
// and syncing wins over connecting. A vehicle whose engine state is missing is 'UNKNOWN' too, not
// 'ENGINE OFF'.
test.each([
  [idle, moving, 'UNKNOWN', 'OFFLINE'],
  [{ ...idle, connectingTo: device }, null, 'UNKNOWN', 'CONNECTING'],
  [{ ...idle, connectedTo: device }, null, 'UNKNOWN', 'ONLINE'],
  [{ ...idle, connectedTo: device }, moving, 'IN MOTION', 'ONLINE'],
  [{ ...idle, connectedTo: device }, moving.clone({ isInMotion: false }), 'STATIONARY', 'ONLINE'],
  [
    { ...idle, connectedTo: updatable },
    new Vehicle({ isInMotion: false, isEngineRunning: false }),
    'ENGINE OFF',
    'ONLINE',
  ],
  [{ ...idle, connectedTo: device }, new Vehicle({ isInMotion: false }), 'UNKNOWN', 'ONLINE'],
  [{ connectedTo: device, connectingTo: device, isSyncing: true }, moving, 'SYNCING', 'SYNCING'],
  [
    { connectedTo: syncing, connectingTo: null, isSyncing: true },
    moving,
    'SYNC 120 of 480',
    'SYNC 120 of 480',
  ],
])(
  'the status of the module and the vehicle has the right text in case %#: %s',
  (link, vehicle, motionText, deviceText) => {
    const motion = VehicleMotionStatus._fromState(vehicle, link)
    // The connected device is passed along because the sync counts come from it, not from the
    // status.
    expect(VehicleMotionStatus._toString(motion, link.connectedTo)).toBe(motionText)
    expect(DeviceStatus._toString(DeviceStatus._fromState(link), link.connectedTo)).toBe(deviceText)
  },
)
