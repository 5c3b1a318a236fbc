import { actionType } from 'app/core/store'
import type { DailyReport } from 'app/models/reports/DailyReport'
import type { Report } from 'app/models/reports/Report'

export const SET_COMMENT = actionType<{ comment: string }>('SET_COMMENT')
export const SET_NUMBER_OF_DAYS = actionType<{ numberOfDays: number }>('SET_NUMBER_OF_DAYS')
export const SET_REPORT = actionType<{ report: Report }>('SET_REPORT')
export const ADD_DAILY_REPORT = actionType<{ date: string; reportObj: DailyReport }>(
  'ADD_DAILY_REPORT',
)
export const SET_FMCSA_TRANSACTION_ID = actionType<{ transactionId: string | null }>(
  'SET_FMCSA_TRANSACTION_ID',
)

export const FmcsaTransferProtocols = { WebServices: 'webServices', Email: 'email' } as const
export type FmcsaTransferProtocol =
  (typeof FmcsaTransferProtocols)[keyof typeof FmcsaTransferProtocols]
