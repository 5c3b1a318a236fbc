/*
 * Supplies the choices for states, time zones and hours-of-service settings, and lookups that find
 * the label or country of a stored value. The lists are built once, when the module loads, from
 * tables of states, offsets and labels. The functions that build them are declared at the end and
 * can still be called earlier, but the constants they read must be initialized before the first
 * call.
 */
import { HosCycleType, HosRulesMode, HosVehicleType } from '../hos/hosRulesValues'

export interface Option {
  label: string
  value: string
}

export interface StateOption extends Option {
  /** The value of a country option. Null for the placeholder. */
  country: string | null
}

export const CountryOptions: readonly Option[] = [
  { label: 'USA', value: 'US' },
  { label: 'CANADA', value: 'CA' },
  { label: 'MEXICO', value: 'MX' },
]

/**
 * The first two characters of each label become the option's value, so a label must start with its
 * code. Codes have to be unique across all three countries, because `findCountry` gets nothing but
 * the code.
 */
const statesByCountry = {
  US: [
    'AL - ALABAMA',
    'AK - ALASKA',
    'AZ - ARIZONA',
    'AR - ARKANSAS',
    'CA - CALIFORNIA',
    'CO - COLORADO',
    'CT - CONNECTICUT',
    'DE - DELAWARE',
    'DC - DISTRICT OF COLUMBIA',
    'FL - FLORIDA',
    'GA - GEORGIA',
    'HI - HAWAII',
    'ID - IDAHO',
    'IL - ILLINOIS',
    'IN - INDIANA',
    'IA - IOWA',
    'KS - KANSAS',
    'KY - KENTUCKY',
    'LA - LOUISIANA',
    'ME - MAINE',
    'MD - MARYLAND',
    'MA - MASSACHUSETTS',
    'MI - MICHIGAN',
    'MN - MINNESOTA',
    'MS - MISSISSIPPI',
    'MO - MISSOURI',
    'MT - MONTANA',
    'NC - NORTH CAROLINA',
    'ND - NORTH DAKOTA',
    'NE - NEBRASKA',
    'NV - NEVADA',
    'NH - NEW HAMPSHIRE',
    'NJ - NEW JERSEY',
    'NM - NEW MEXICO',
    'NY - NEW YORK',
    'OH - OHIO',
    'OK - OKLAHOMA',
    'OR - OREGON',
    'PA - PENNSYLVANIA',
    'RI - RHODE ISLAND',
    'SC - SOUTH CAROLINA',
    'SD - SOUTH DAKOTA',
    'TN - TENNESSEE',
    'TX - TEXAS',
    'UT - UTAH',
    'VT - VERMONT',
    'VA - VIRGINIA',
    'WA - WASHINGTON',
    'WV - WEST VIRGINA',
    'WI - WISCONSIN',
    'WY - WYOMING',
    'AS - AMERICAN SAMOA',
    'GU - GUAM',
    'MP - NORTHERN MARIANAS',
    'PR - PUERTO RICO',
    'VI - VIRGIN ISLANDS',
  ],
  CA: [
    'AB - ALBERTA',
    'BC - BRITISH COLUMBIA',
    'MB - MANITOBA',
    'NB - NEW BRUNSWICK',
    'NF - NEWFOUNDLAND AND LABRADOR',
    'NT - NORTHWEST TERRITORIES',
    'NS - NOVA SCOTIA',
    'NU - NUNAVUT',
    'ON - ONTARIO',
    'PE - PRINCE EDWARD ISLAND',
    'QC - QUEBEC',
    'SK - SASKATCHEWAN',
    'YT - YUKON',
  ],
  MX: [
    'AG - AGUASCALIENTES',
    'BN - BAJA CALIFORNIA',
    'BS - BAJA CALIFORNIA SUR',
    'CP - CAMPECHE',
    'CS - CHIAPAS',
    'CI - CHIHUAHUA',
    'CH - COAHUILA',
    'CL - COLIMA',
    'DF - DISTRITO FEDERAL (MEXICO CITY)',
    'DG - DURANGO',
    'GJ - GUANAJUATO',
    'GE - GUERRERO',
    'HD - HIDALGO',
    'JA - JALISCO',
    'MX - MEXICO',
    'MC - MICHOACAN',
    'MR - MORELOS',
    'NA - NAYARIT',
    'NL - NUEVO LEON',
    'OA - OAXACA',
    'PU - PUEBLA',
    'QE - QUERETARO',
    'QI - QUINTANA ROO',
    'SL - SAN LUIS POTOSI',
    'SI - SINALOA',
    'SO - SONORA',
    'TB - TABASCO',
    'TA - TAMAULIPAS',
    'TL - TLAXCALA',
    'VC - VERACRUZ',
    'YU - YUCATAN',
    'ZA - ZACATECAS',
  ],
}

/**
 * For example, 'AL - ALABAMA' under US becomes the value 'AL' with the country 'US'.
 * `createStatePicker` reads this list while the module loads, so it has to stay above the pickers
 * that are created below.
 */
const stateRows: readonly StateOption[] = Object.entries(statesByCountry).flatMap(
  ([country, labels]) => labels.map(label => ({ label, value: label.slice(0, 2), country })),
)

const countries = new Map(stateRows.map(({ value, country }) => [value, country]))
/**
 * Takes a state's code, not a country's: 'CA' is California and gives 'US'. An unknown code gives
 * null.
 */
export const findCountry = (state: string) => countries.get(state) ?? null

export const CDLStateOptions = createStatePicker('Select Your CDL State')
export const CarrierStateOptions = createStatePicker('Select Carrier State', 'US')

/** Offsets from UTC in hours: standard time, then daylight saving time. */
const offsetsByZone = {
  'US/Alaska': '-9/-8',
  'US/Aleutian': '-10/-9',
  'US/Arizona': '-7/-7',
  'US/Central': '-6/-5',
  'US/Eastern': '-5/-4',
  'US/Hawaii': '-10/-10',
  'US/Mountain': '-7/-6',
  'US/Pacific': '-8/-7',
  'US/Samoa': '-11/-11',
  'Canada/Atlantic': '-4/-3',
  'Canada/Central': '-6/-5',
  'Canada/Eastern': '-5/-4',
  'Canada/Mountain': '-7/-6',
  'Canada/Newfoundland': '-3.5/-2.5',
  'Canada/Pacific': '-8/-7',
  'Canada/Saskatchewan': '-6/-6',
  'Mexico/BajaNorte': '-8/-7',
  'Mexico/BajaSur': '-7/-6',
  'Mexico/General': '-6/-5',
  'America/Atikokan': '-5/-5',
  'America/Blanc-Sablon': '-4/-4',
  'America/Dawson_Creek': '-7/-7',
  'America/Cancun': '-5/-5',
  'America/Hermosillo': '-7/-7',
}

/**
 * The label joins the zone and its offsets, for example 'US/Alaska (UTC -9/-8)'. A zone without
 * daylight saving time repeats its offset, as in 'US/Arizona (UTC -7/-7)'.
 */
export const TimezoneOptions: readonly Option[] = [
  { label: 'Select a timezone', value: '' },
  ...Object.entries(offsetsByZone).map(([value, offsets]) => ({
    label: `${value} (UTC ${offsets})`,
    value,
  })),
]

/**
 * The explicit type argument makes the compiler demand a label for each cycle. Without it, `T`
 * would be inferred from the labels that are given, and a missing one would go unnoticed.
 */
export const DutyCycleOptions = listOptions<HosCycleType>({
  [HosCycleType.US_70_8]: 'U.S. 70hr/8 day',
  [HosCycleType.US_60_7]: 'U.S. 60hr/7 day',
  [HosCycleType.US_AK_70_7]: 'Alaska 70hr/7 day',
  [HosCycleType.US_AK_80_8]: 'Alaska 80hr/8 day',
  [HosCycleType.US_CA_80_8]: 'California 80hr/8 day',
  [HosCycleType.US_TX_70_7]: 'Texas 70hr/7 day',
})
/**
 * Finds the label of a stored cycle: 'TX_70/7' gives 'Texas 70hr/7 day'.
 */
export const DutyCycleMap = mapLabels(DutyCycleOptions)

export const VehicleTypeOptions = listOptions<HosVehicleType>({
  [HosVehicleType.PROPERTY]: 'Property-Carrying',
  [HosVehicleType.PASSENGER]: 'Passenger-Carrying',
})
export const VehicleTypeMap = mapLabels(VehicleTypeOptions)

export const HosRulesModeOptions = listOptions<HosRulesMode>({
  [HosRulesMode.FMCSA]: 'U.S. Interstate',
  [HosRulesMode.INTRA_US_AK]: 'Alaska',
  [HosRulesMode.INTRA_US_CA]: 'California',
  [HosRulesMode.INTRA_US_TX]: 'Texas',
})
export const HosRulesModeMap = mapLabels(HosRulesModeOptions)

/**
 * `as const` keeps each `key` as a literal type rather than a plain string.
 */
export const HOSExceptions = {
  USExceptions: [
    {
      title: '30-minute break exempt',
      text: 'Under a current state or federal waiver (e.g. livestock haulers)',
      key: 'exUs30MinuteBreak',
      editable: true,
    },
    {
      title: '24-hour cycle reset',
      text: '§395.1 (d)(1), (l), (m): For oilfield operations, ground water drilling or construction materials and equipment',
      key: 'exUs24HourCycleReset',
      editable: true,
    },
    {
      title: 'HOS Rules Exempt',
      text: 'For drivers who are not required to keep a logbook',
      key: 'exemptFromHosRules',
      editable: false,
    },
  ],
} as const

/**
 * Returns the placeholder and the states of a country, which is given by its code or name. If the
 * country is unknown, returns the states of all countries.
 */
export function createStatePicker(
  placeholder: string,
  country?: string | null,
): readonly StateOption[] {
  const wanted = country?.toUpperCase()
  // Compares the upper-case name with both label and code, so 'canada' becomes 'CANADA' and gives
  // 'CA'. A null, missing or unmatched country, such as 'FR', leaves `code` undefined.
  const code = CountryOptions.find(
    ({ label, value }) => label === wanted || value === wanted,
  )?.value
  // An undefined `code` lets every row through. The array is new for each call, but the row
  // objects are shared by all pickers, so a change to one would show in the others.
  return [
    { label: placeholder, value: '', country: null },
    ...stateRows.filter(row => !code || row.country === code),
  ]
}

/**
 * Converts labels to options. The type requires a label for every value, because drivers couldn't
 * choose a value without one.
 */
function listOptions<T extends string>(labels: Readonly<Record<T, string>>): readonly Option[] {
  // The options appear in the order in which the labels are written, because object keys that
  // don't look like integers keep it.
  return Object.entries<string>(labels).map(([value, label]) => ({ label, value }))
}

/**
 * The `undefined` in the type makes callers deal with a stored value that has no option, such as
 * '80/8'.
 */
function mapLabels(options: readonly Option[]): Readonly<Record<string, string | undefined>> {
  return Object.fromEntries(options.map(({ label, value }) => [value, label]))
}
