/*
 * Describes the controls of the form for routing parameters as data, so that a screen can draw and
 * validate them without code for single parameters. The `type` of an entry tells which further
 * properties it has: nothing more for a switch, options and a default for a choice, and a unit, a
 * placeholder and validators for a text. Units aren't part of the titles in the list. `labelField`
 * adds them when it is called, because they depend on whether the driver uses metric units.
 */
import type { Validator } from 'app/core/forms'
import { nonNegativeNumber, number, optional } from 'app/models/forms/validators'
import { RoutingProfile } from 'app/models/ModelRegistry'
import type { PickerOption } from 'app/ui/forms/PickerWithIcon'

/**
 * These values come from the model, so the options below can't drift away from what a profile
 * stores.
 */
const { VehicleType, TollRoadUsage, HazmatType } = RoutingProfile

/**
 * The kind of quantity, not the unit itself. `units` maps it to a metric and an imperial unit.
 */
type UnitType = 'length' | 'weight' | 'speed'

/**
 * The properties that the three kinds of field share.
 */
interface CommonField {
  /** A field of `RoutingProfile`. */
  key: string
  /**
   * For a text field this is the title without its unit.
   */
  title: string
  /** Appears below the control. */
  text?: string
}

interface BooleanField extends CommonField {
  type: 'boolean'
}

/**
 * A field with a fixed set of values. `default` should be the value of one of the options, which
 * the type doesn't check because it is a plain string.
 */
interface EnumField extends CommonField {
  type: 'enum'
  options: readonly PickerOption[]
  /** For profiles without a value. */
  default: string
}

/**
 * A field for typed numbers. It is the one kind that has a unit, so `labelField` accepts no other.
 */
interface TextField extends CommonField {
  type: 'text'
  unitType: UnitType
  placeHolder: string
  validators: readonly Validator[]
}

/**
 * Builds the validators for a quantity that may be left empty but not be negative. The subject
 * starts the message: 'Vehicle height' gives "Vehicle height must be a non-negative number".
 */
const nonNegative = (subject: string) => [
  optional(nonNegativeNumber(`${subject} must be a non-negative number`)),
]

/**
 * The union is told apart by `type`, so checking it gives access to the properties of that kind.
 * Keys are plain strings, and a misspelled one isn't caught by the compiler. The elevation is
 * validated with `number` instead of `nonNegative`, because places can lie below sea level.
 */
export const routingParameterFields: readonly (BooleanField | EnumField | TextField)[] = [
  { key: 'metric', type: 'boolean', title: 'Metric Units' },
  {
    key: 'vehicleType',
    type: 'enum',
    title: 'VEHICLE TYPE',
    default: VehicleType.TruckHeavy,
    options: [
      { label: 'CAR', value: VehicleType.Car },
      { label: 'BUS', value: VehicleType.Bus },
      { label: 'TRUCK LIGHT DUTY', value: VehicleType.TruckLight },
      { label: 'TRUCK MEDIUM DUTY', value: VehicleType.TruckMedium },
      { label: 'TRUCK HEAVY DUTY', value: VehicleType.TruckHeavy },
    ],
  },
  {
    key: 'tollRoadUsage',
    type: 'enum',
    title: 'TOLL ROAD USAGE',
    default: TollRoadUsage.NoRestriction,
    options: [
      { label: 'ALWAYS AVOID', value: TollRoadUsage.AlwaysAvoid },
      { label: 'USE IF NECESSARY', value: TollRoadUsage.UseIfNecessary },
      { label: 'NO RESTRICTION', value: TollRoadUsage.NoRestriction },
    ],
  },
  {
    key: 'hazmatType',
    type: 'enum',
    title: 'HAZMAT',
    default: HazmatType.None,
    text: 'Only one Hazmat value may be selected. If a vehicle has more than one type of hazmat, select GENERAL.',
    options: [
      { label: 'NONE', value: HazmatType.None },
      { label: 'GENERAL', value: HazmatType.General },
      { label: 'CAUSTIC', value: HazmatType.Caustic },
      { label: 'EXPLOSIVE', value: HazmatType.Explosive },
      { label: 'FLAMMABLE', value: HazmatType.Flammable },
      { label: 'HARMFUL TO WATER', value: HazmatType.HarmfulToWater },
      { label: 'INHALANT', value: HazmatType.Inhalant },
      { label: 'RADIOACTIVE', value: HazmatType.Radioactive },
    ],
  },
  {
    key: 'vehicleWidth',
    type: 'text',
    title: 'VEHICLE WIDTH',
    unitType: 'length',
    placeHolder: 'Enter vehicle width',
    validators: nonNegative('Vehicle width'),
  },
  {
    key: 'vehicleHeight',
    type: 'text',
    title: 'VEHICLE HEIGHT',
    unitType: 'length',
    placeHolder: 'Enter vehicle height',
    validators: nonNegative('Vehicle height'),
  },
  {
    key: 'vehicleTotalWeight',
    type: 'text',
    title: 'VEHICLE TOTAL WEIGHT',
    unitType: 'weight',
    placeHolder: 'Enter vehicle total weight',
    validators: nonNegative('Vehicle total weight'),
  },
  {
    key: 'vehicleWeightPerAxle',
    type: 'text',
    title: 'VEHICLE WEIGHT PER AXLE',
    unitType: 'weight',
    placeHolder: 'Enter vehicle weight per axle',
    validators: nonNegative('Vehicle weight per axle'),
  },
  {
    key: 'propaneRestricted',
    type: 'boolean',
    title: 'Propane Restricted',
    text: 'Whether to avoid propane-restricted roads',
  },
  {
    key: 'ferriesDiscouraged',
    type: 'boolean',
    title: 'Ferries Discouraged',
    text: 'Whether to try to avoid the use of ferries',
  },
  {
    key: 'internationalBordersOpen',
    type: 'boolean',
    title: 'International Borders Open',
    text: 'Whether or not international borders are open. Set false to minimize the number of international border crossings.',
  },
  {
    key: 'favorStateAndNationalNetwork',
    type: 'boolean',
    title: 'Favor State and National Network',
    text: "State + National Network routing favors the US Federally designated National Network and state-designated extensions to the National Network. This option also incorporates roads that permit 53' trailers or twins.",
  },
  {
    key: 'truck53FootRouting',
    type: 'boolean',
    title: '53-foot Routing',
    text: 'If true, routing will favor roads that are classified as providing oversized vehicle access.',
  },
  {
    key: 'governorSpeedLimit',
    type: 'text',
    title: 'GOVERNOR SPEED LIMIT',
    unitType: 'speed',
    placeHolder: 'Enter speed limit',
    validators: nonNegative('Speed limit'),
    text: 'Enables a maximum average road speed to use in route calculations. This speed overrides all other road speeds used in route calculations when they are higher than the governor setting.',
  },
  {
    key: 'elevationDiscouragedAbove',
    type: 'text',
    title: 'ELEVATION DISCOURAGED ABOVE',
    unitType: 'length',
    placeHolder: 'Enter elevation',
    validators: [optional(number('Elevation must be a number'))],
    text: 'Discourage routing above the specified altitude.',
  },
]

/**
 * Each pair holds the short form for the title and the long form for the placeholder, in this
 * order. Some pairs repeat the same word. The `Record` type makes the compiler demand an entry for
 * any unit type that is added.
 */
const units: Record<UnitType, { metric: readonly string[]; imperial: readonly string[] }> = {
  length: { metric: ['m', 'meters'], imperial: ['feet', 'feet'] },
  weight: { metric: ['kg', 'kilograms'], imperial: ['lbs', 'lbs'] },
  speed: { metric: ['KPH', 'KPH'], imperial: ['MPH', 'MPH'] },
}

/** Returns the title and the placeholder of a field, including the unit. */
export function labelField({ title, placeHolder, unitType }: TextField, isMetric: boolean) {
  // For the vehicle height, imperial units give 'VEHICLE HEIGHT (feet)' and 'Enter vehicle height
  // in feet'. Metric units give 'VEHICLE HEIGHT (m)' and 'Enter vehicle height in meters'. Just
  // the labels change, and a number already typed is not converted here.
  const [short, long] = units[unitType][isMetric ? 'metric' : 'imperial']
  return { title: `${title} (${short})`, placeholder: `${placeHolder} in ${long}` }
}
