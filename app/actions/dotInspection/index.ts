/*
 * Bundles the actions of an inspection for import from one place, and adds two plain ones that
 * carry the comment and the number of days.
 */
import { SET_COMMENT, SET_NUMBER_OF_DAYS } from './types'

export { generateReports } from './generateReports'
export { generateTextReports, getAbsoluteOutputPath } from './outputs'
export { generatePdfReport } from './pdf'
export { transferReportsToFMCSA } from './transfer'
export * from './types'
export { uploadReport } from './uploadReport'

export const setComment = (comment: string) => ({ type: SET_COMMENT, comment })
export const setNumberOfDaysOfReports = (numberOfDays: number) => ({
  type: SET_NUMBER_OF_DAYS,
  numberOfDays,
})
