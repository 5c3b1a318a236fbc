import { formatNumber } from 'app/core/format'

/** Returns the odometer as the driver sees it. Empty if there is no reading. */
export const formatOdometer = (miles: number | null | undefined) =>
  Number.isNaN(miles) ? '' : formatNumber(miles, Infinity, 1)

/** Reads what the driver typed. It can have commas between the thousands, or end with "mi". */
export const readOdometer = (text: string) => Number.parseFloat(text.replaceAll(',', ''))
