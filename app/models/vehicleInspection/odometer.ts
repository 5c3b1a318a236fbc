import { formatNumber } from 'app/core/format'

/** As a driver sees it; empty without a reading. */
export const formatOdometer = (miles: number | null | undefined) =>
  Number.isNaN(miles) ? '' : formatNumber(miles, Infinity, 1)

/** What the driver typed, perhaps with a comma between the thousands or "mi" behind. */
export const readOdometer = (text: string) => Number.parseFloat(text.replaceAll(',', ''))
