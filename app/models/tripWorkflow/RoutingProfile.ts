/*
 * Holds the driver's route options and the strings that the navigation SDK uses for them. Form
 * values come in through `fromForm`, which parses the numeric fields and leaves the others to
 * `Model.deserialize`. `toCopilot` goes the other way and serializes the profile without its
 * absent options. The constant tables are also attached to the class, so that the carrier's
 * routing properties can be mapped to the same strings.
 */
import { assert } from 'app/core/assert'
import { omitAbsent } from 'app/core/omitAbsent'
import { toPlainNumber } from 'app/core/toPlainNumber'
import { Model, Types } from '../RecordBase'

const VehicleType = {
  Car: 'vehicleTypeAuto',
  Bus: 'vehicleTypeBus',
  TruckLight: 'vehicleTypeTruckLight',
  TruckMedium: 'vehicleTypeTruckMedium',
  TruckHeavy: 'vehicleTypeTruckHeavy',
} as const

const HazmatType = {
  None: 'hazmatTypeNone',
  General: 'hazmatTypeGeneral',
  Caustic: 'hazmatTypeCaustic',
  Explosive: 'hazmatTypeExplosive',
  Flammable: 'hazmatTypeFlammable',
  HarmfulToWater: 'hazmatTypeHarmfulToWater',
  Inhalant: 'hazmatTypeInhalant',
  Radioactive: 'hazmatTypeRadioactive',
} as const

const RoutingType = {
  AvoidMajorRoads: 'routingTypeAvoidMajorRoads',
  Fastest: 'routingTypeFastest',
  Quickest: 'routingTypeQuickest',
  Shortest: 'routingTypeShortest',
} as const

const TollRoadUsage = {
  AlwaysAvoid: 'tollRoadsAlwaysAvoid',
  UseIfNecessary: 'tollRoadsIfNecessary',
  NoRestriction: 'tollRoadsNoRestriction',
} as const

/**
 * These names match the `Types.NUMBER` fields of the class. A new number field has to be added
 * here too, or `fromForm` passes its text on unparsed.
 */
const numberFields = [
  'elevationDiscouragedAbove',
  'governorSpeedLimit',
  'vehicleHeight',
  'vehicleWidth',
  'vehicleTotalWeight',
  'vehicleWeightPerAxle',
]

/** The driver's choices for truck routes. */
export class RoutingProfile extends Model.createType({
  name: 'RoutingProfile',
  fields: {
    vehicleType: Types.STR({ default: VehicleType.TruckHeavy }),
    truck53FootRouting: Types.BOOL(),
    ferriesDiscouraged: Types.BOOL(),
    elevationDiscouragedAbove: Types.NUMBER(),
    favorStateAndNationalNetwork: Types.BOOL(),
    hazmatType: Types.STR({ default: HazmatType.None }),
    governorSpeedLimit: Types.NUMBER(),
    internationalBordersOpen: Types.BOOL(),
    propaneRestricted: Types.BOOL(),
    routingType: Types.STR(),
    tollRoadUsage: Types.STR(),
    vehicleHeight: Types.NUMBER(),
    vehicleWidth: Types.NUMBER(),
    vehicleTotalWeight: Types.NUMBER(),
    vehicleWeightPerAxle: Types.NUMBER(),
    metric: Types.BOOL({ default: false }),
  },
}) {
  static readonly VehicleType = VehicleType
  static readonly HazmatType = HazmatType
  static readonly RoutingType = RoutingType
  static readonly TollRoadUsage = TollRoadUsage

  /** Reads the values of a form. Numbers are text, and anything after the number is ignored. */
  static fromForm(values: Readonly<Record<string, unknown>>) {
    // A field that is missing from the form becomes the text "undefined", which parses to NaN and
    // so to null. The comma has to be gone before parsing, because `parseFloat` alone would read
    // "80,000" as 80.
    const numbers = numberFields.map(name => {
      const number = Number.parseFloat(toPlainNumber(`${values[name]}`))
      return [name, Number.isNaN(number) ? null : number]
    })
    // The parsed numbers come last so that they replace the form's text under the same names.
    return Model.deserialize({ ...values, ...Object.fromEntries(numbers) }, RoutingProfile)
  }

  /** Returns the options that are set, in the form that the navigation SDK takes. */
  toCopilot() {
    assert(this.vehicleType, 'vehicleType is required')
    return omitAbsent(Model.serialize(this))
  }
}
