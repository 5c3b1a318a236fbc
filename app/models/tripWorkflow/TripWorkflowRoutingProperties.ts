/*
 * Translates the carrier's routing properties to options for the navigation SDK. The tables turn
 * the carrier's words into the constants of `RoutingProfile`, and `toMapBridge` looks the words
 * up, renames the rig's sizes and weights, and lays the result over the base options. A property
 * that the carrier left out doesn't change the base.
 */
import { omitAbsent } from 'app/core/omitAbsent'
import { Model, Types } from '../RecordBase'
import { RoutingProfile } from './RoutingProfile'

const { VehicleType, HazmatType, TollRoadUsage } = RoutingProfile

// These map the carrier's terms to those of the navigation SDK.
const vehicleTypes: Record<string, string> = {
  auto: VehicleType.Car,
  bus: VehicleType.Bus,
  light_truck: VehicleType.TruckLight,
  medium_truck: VehicleType.TruckMedium,
  heavy_truck: VehicleType.TruckHeavy,
  truck: VehicleType.TruckMedium,
  tractor: VehicleType.TruckHeavy,
}

/**
 * Several terms can share one type, such as "caustic" and "corrosive". A term that isn't listed
 * becomes the general type, so that an unknown hazard still counts as hazardous.
 */
const hazmatTypes: Record<string, string> = {
  none: HazmatType.None,
  caustic: HazmatType.Caustic,
  corrosive: HazmatType.Caustic,
  explosive: HazmatType.Explosive,
  flammable: HazmatType.Flammable,
  combustible: HazmatType.Flammable,
  harmful_to_water: HazmatType.HarmfulToWater,
  inhalant: HazmatType.Inhalant,
  poisonous_inhalation: HazmatType.Inhalant,
  radioactive: HazmatType.Radioactive,
}

/**
 * Other modes become `UseIfNecessary`, so a new term from the carrier neither bans toll roads nor
 * frees them.
 */
const tollRoadUsages: Record<string, string> = {
  allow: TollRoadUsage.NoRestriction,
  allowed: TollRoadUsage.NoRestriction,
  avoid: TollRoadUsage.AlwaysAvoid,
}

/** What the carrier has specified about the truck and the roads that it may take. */
export class TripWorkflowRoutingProperties extends Model.createType({
  name: 'TripWorkflowRoutingProperties',
  snakeCase: true,
  fields: {
    vehicleType: Types.STR(),
    rigHeight: Types.NUMBER(),
    rigWidth: Types.NUMBER(),
    rigLength: Types.NUMBER(),
    rigWeight: Types.NUMBER(),
    rigWeightPerAxle: Types.NUMBER(),
    /** The truck may take ferries. */
    ferries: Types.BOOL(),
    tollRoadsMode: Types.STR(),
    hazmat: Types.STR(),
    propaneRestricted: Types.BOOL(),
    internationalBordersOpen: Types.BOOL(),
    favorStateAndNationalNetwork: Types.BOOL(),
    truck53FootRouting: Types.BOOL(),
    governorSpeedLimit: Types.NUMBER(),
    elevationDiscouragedAbove: Types.NUMBER(),
  },
}) {
  /**
   * Returns options for the navigation SDK: those of `base`, overridden by the known properties.
   */
  toMapBridge(base: object = { metric: false }): Record<string, unknown> {
    const { vehicleType, hazmat, ferries, tollRoadsMode } = this
    // Null has to stay apart from unknown terms and from false. With `ferries` null, the option is
    // left out, while false turns into `ferriesDiscouraged: true`. An unlisted vehicle type gives
    // undefined and has no fallback, so the base's type remains.
    const options = {
      vehicleType: vehicleTypes[vehicleType ?? ''],
      vehicleTotalWeight: this.rigWeight,
      vehicleHeight: this.rigHeight,
      vehicleWidth: this.rigWidth,
      vehicleLength: this.rigLength,
      vehicleWeightPerAxle: this.rigWeightPerAxle,
      hazmatType: hazmat === null ? null : (hazmatTypes[hazmat] ?? HazmatType.General),
      ferriesDiscouraged: ferries === null ? null : !ferries,
      tollRoadUsage:
        tollRoadsMode === null
          ? null
          : (tollRoadUsages[tollRoadsMode] ?? TollRoadUsage.UseIfNecessary),
      propaneRestricted: this.propaneRestricted,
      internationalBordersOpen: this.internationalBordersOpen,
      governorSpeedLimit: this.governorSpeedLimit,
      favorStateAndNationalNetwork: this.favorStateAndNationalNetwork,
      elevationDiscouragedAbove: this.elevationDiscouragedAbove,
      truck53FootRouting: this.truck53FootRouting,
    }
    // Absent options are removed before the spread, because a null or undefined value would
    // otherwise overwrite the one in `base`. For example, a height of 13.5 over `metric: true`
    // gives both.
    return { ...base, ...omitAbsent(options) }
  }
}
