/**
 * Factors that multiply a length; being rounded, they are not exact inverses.
 */
export const KmToMiles = 0.621371
export const MilesToKm = 1.609344
export const MetersToFeet = 3.28084
