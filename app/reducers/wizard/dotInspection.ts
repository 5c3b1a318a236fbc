import { createReducer } from 'app/core/store'

export interface DotInspectionState {
  comment: string
  numberOfDaysOfReports: number
  report: object | null
  /** By log date, as are the others. */
  dailyReports: Readonly<Record<string, object>>
  /** The file's name within the documents folder. */
  pdfReport: string | null
  csvReports: Readonly<Record<string, object>>
  reportDisplayContents: Readonly<Record<string, object>>
  fmcsaTransactionId: string | null
}

export const dotInspectionWizardReducer = createReducer<DotInspectionState>([], {
  comment: '',
  numberOfDaysOfReports: 7,
  report: null,
  dailyReports: {},
  pdfReport: null,
  csvReports: {},
  reportDisplayContents: {},
  fmcsaTransactionId: null,
})
