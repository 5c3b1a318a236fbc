/*
 * Gathers the input and the results of an inspection: a comment, the number of days, one overall
 * report and the daily reports. Most actions replace a single value, but daily reports are added
 * one by one and accumulate.
 */
import {
  ADD_DAILY_REPORT,
  SET_COMMENT,
  SET_NUMBER_OF_DAYS,
  SET_REPORT,
} from 'app/actions/dotInspection/types'
import { createReducer, on } from 'app/core/store'
import type { DailyReport } from 'app/models/reports/DailyReport'
import type { Report } from 'app/models/reports/Report'

export interface DotInspectionState {
  comment: string
  /** Doesn't count today. */
  numberOfDaysOfReports: number
  report: Report | null
  /** By log date. */
  dailyReports: Readonly<Record<string, DailyReport>>
}

/**
 * A second report for the same date replaces the first. Changing the number of days leaves the
 * reports that were already added.
 */
export const dotInspectionWizardReducer = createReducer<DotInspectionState>(
  [
    on(SET_COMMENT, (state, { comment }) => ({ ...state, comment })),
    on(SET_NUMBER_OF_DAYS, (state, { numberOfDays }) => ({
      ...state,
      numberOfDaysOfReports: numberOfDays,
    })),
    on(SET_REPORT, (state, { report }) => ({ ...state, report })),
    on(ADD_DAILY_REPORT, (state, { date, reportObj }) => ({
      ...state,
      dailyReports: { ...state.dailyReports, [date]: reportObj },
    })),
  ],
  {
    comment: '',
    numberOfDaysOfReports: 7,
    report: null,
    dailyReports: {},
  },
)
