import { actionType } from 'app/core/store'
import type { DailyReport } from 'app/models/reports/DailyReport'
import type { Report } from 'app/models/reports/Report'

export const SET_COMMENT = actionType<{ comment: string }>('SET_COMMENT')
export const SET_NUMBER_OF_DAYS = actionType<{ numberOfDays: number }>('SET_NUMBER_OF_DAYS')
export const SET_REPORT = actionType<{ report: Report }>('SET_REPORT')
export const ADD_DAILY_REPORT = actionType<{ date: string; reportObj: DailyReport }>(
  'ADD_DAILY_REPORT',
)
export const SET_FMCSA_TRANSFER = actionType<{ transfer: FmcsaTransfer }>('SET_FMCSA_TRANSFER')

/** The state of a transfer to the regulator. Both fields are null while it is running. */
export interface FmcsaTransfer {
  transactionId: string | null
  /** Why there is no transaction, as a text for the driver. */
  failure: string | null
}

export const FmcsaTransferProtocols = { WebServices: 'webServices', Email: 'email' } as const
export type FmcsaTransferProtocol =
  (typeof FmcsaTransferProtocols)[keyof typeof FmcsaTransferProtocols]
