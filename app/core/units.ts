export const KmToMiles = 0.621371
export const MilesToKm = 1.609344
export const KnotsToKph = 1.852
export const MilesToFeet = 5280
export const FeetToMiles = 1 / 5280
export const MetersToFeet = 3.28084
export const FeetToMeters = 0.3048
export const LbsToKg = 0.453592
export const KgToLbs = 2.20462

export const UnitType = {
  Weight: 'weight',
  Distance: 'distance',
  Length: 'length',
  Speed: 'speed',
} as const
