/*
 * Checks the exact data that a report sends to the backend. One day and two outputs are enough to
 * cover the nesting under `template`, the nulls and empty lists for values that weren't set, and
 * the file names derived from local paths.
 */
import { expect, test } from 'vitest'
import { DailyReport, ReportHeader } from './DailyReport'
import { Report, ReportOutput, ReportOutputType } from './Report'

test('a report is serialized with its days as the template and its files by name', () => {
  const createdAt = Temporal.Instant.from('2024-03-10T07:30:00-05:00')
  const day = new DailyReport({
    createdAt,
    date: '2024-03-10',
    tzOffset: -300,
    filename: 'name',
    header: new ReportHeader({ firstName: 'Ann' }),
    startTime: createdAt,
    endTime: createdAt,
  })
  // The paths cover both steps of the name's derivation: `reports/day.csv/` loses its trailing
  // slash and then its folder, while `day.pdf` has neither and stays as it is.
  const outputs = ['reports/day.csv/', 'day.pdf'].map(
    localPath => new ReportOutput({ createdAt, type: ReportOutputType.Csv, localPath }),
  )
  const report = new Report({
    id: 1,
    userId: 2,
    sourceSequenceNo: 3,
    createdAt,
    outputFileComment: '',
    minDate: '2024-03-03',
    maxDate: '2024-03-10',
    dailyReports: [day],
    outputs,
  })
  // 07:30 at five hours west of UTC is 12:30 in UTC, written with milliseconds.
  const created_at = '2024-03-10T12:30:00.000Z'
  // `toEqual` also rejects extra keys with a value, so the local `id` and `user_id` must not
  // appear in the result.
  expect(report.toBackend()).toEqual({
    source_sequence_no: 3,
    created_at,
    output_file_comment: '',
    min_date: '2024-03-03',
    max_date: '2024-03-10',
    template: {
      daily_reports: [
        {
          created_at,
          date: '2024-03-10',
          is_signed: null,
          tz_offset: -300,
          filename: 'name',
          header: expect.objectContaining({ first_name: 'Ann', today_miles_driven: null }),
          users: [],
          vehicles: [],
          eld_events: [],
          initial_duty_status_event: null,
          initial_use_type_event: null,
          start_time: created_at,
          end_time: created_at,
          unidentified_blocks: [],
        },
      ],
    },
    files: [
      { file_id: null, created_at, type: 'fmcsa-unsigned-csv-1', filename: 'day.csv' },
      { file_id: null, created_at, type: 'fmcsa-unsigned-csv-1', filename: 'day.pdf' },
    ],
  })
})
