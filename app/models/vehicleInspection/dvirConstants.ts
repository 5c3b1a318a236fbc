import { nameTable } from 'app/core/nameTable'

/** How many of the driver's and the vehicle's newest inspection reports are kept on the phone. */
export const MaxUserDVIRs = 15
export const MaxVehicleDVIRs = 5
export const MaxTrailers = 3

export const DVIRStatus = nameTable('PENDING_SUPPORT_REVIEW', 'PENDING_FOLLOWUP_REVIEW', 'RESOLVED')
export const DVIRResolutionType = nameTable('NO_DEFECTS', 'DEFECTS_CORRECTED', 'DEFECTS_SAFE')

export const DVIRListType = { ByDriver: 'listByDriver', ByVehicle: 'listByVehicle' } as const

export const DVIREmptyListReasons = {
  NoDVIRByDriver: 'noDVIRByDriver',
  NoDVIRForVehicle: 'noDVIRForVehicle',
  NoDVIRForVehicleInReview: 'noDVIRForVehicleInReview',
  NoVehicle: 'noVehicle',
} as const

export const DVIRDefectType = { Tractor: 'tractor', Trailer: 'trailer' } as const

/** A part that can have a defect. The label is stored with the defect. */
export interface DVIRUnit {
  key: string
  label: string
}

export const VehicleUnits = listUnits(
  'Air Compressor',
  'Air Lines',
  'Battery',
  'Belts and Hoses',
  'Body',
  'Brake Accessories',
  'Brakes - Parking',
  'Brakes - Service',
  'Clutch',
  'Coupling Devices',
  'Defroster/Heater',
  'Drive Line',
  'Engine',
  'Exhaust',
  'Fifth Wheel',
  'Fluid Levels',
  'Frames and Assembly',
  'Front Axle',
  'Fuel Tanks',
  'Horns',
  'Lights - Head/Stop',
  'Lights - Tail/Dash',
  'Turn Indicators',
  'Clearance/Marker',
  'Mirrors',
  'Oil Pressure',
  'Radiator',
  'Rear End',
  'Reflectors',
  'Safety Equipment - Fire Extinguisher',
  'Safety Equipment - Flags/Flares/Fuses',
  'Safety Equipment - Reflective Triangles',
  'Safety Equipment - Spare Bulbs and Fuses',
  'Safety Equipment - Spare Seal Beam',
  'Starter',
  'Steering',
  'Suspension System',
  'Tire Chains',
  'Tires',
  'Transmission',
  'Trip Recorder',
  'Wheels and Rims',
  'Windows',
  'Windshield Wipers',
)

export const TrailerUnits = listUnits(
  'Brake Connections',
  'Brakes',
  'Coupling Devices',
  'Coupling (King) Pin',
  'Doors',
  'Hitch',
  'Landing Gear',
  'Lights - All',
  'Reflectors/Reflective Tape',
  'Roof',
  'Suspension System',
  'Tarpaulin',
  'Tires',
  'Wheels and Rims',
)

/** For parts that aren't listed. The driver describes them. */
export const OtherUnits = listUnits('Other')

/** Creates a key for each label. For example, "Brakes - Parking" gets the key "brakesParking". */
function listUnits(...labels: string[]): readonly DVIRUnit[] {
  return labels.map(label => {
    const [first, ...rest] = label.match(/[A-Za-z]+/g)!
    const key = [first.toLowerCase(), ...rest.map(word => word[0].toUpperCase() + word.slice(1))]
    return { key: key.join(''), label }
  })
}
