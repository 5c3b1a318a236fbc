import { DutyStatusChange } from 'app/models/ELDEvents'
import { expect, test } from 'vitest'
import { openLogBook } from './testLogBook'
import { updateDailyLogs } from './updateDailyLogs'

test('x', async () => {
  const book = await openLogBook()
  await book.dispatch(
    updateDailyLogs(updater => {
      updater.createDailyLog('2024-03-05')
      updater.addEldEvent(
        '2024-03-05',
        new DutyStatusChange({
          eventCode: 4,
          eventRecordOrigin: 2,
          eventDateTime: Temporal.Instant.from('2024-03-05T14:00:00Z'),
        }),
      )
      updater.createDailyLog('2024-03-06')
      updater.addEldEvent(
        '2024-03-05',
        new DutyStatusChange({
          eventCode: 3,
          eventRecordOrigin: 2,
          eventDateTime: Temporal.Instant.from('2024-03-05T15:00:00Z'),
        }),
      )
    }),
  )
  expect(book.getLogs()[1].initialDutyStatus).toBe(3)
  expect(book.getState().dailyLogs).toMatchObject({ maxSequenceNo: 4, maxEldSequenceNo: 2 })
  const rebuilt = await book.rebuildLogs()
  expect(rebuilt.map((l, i) => l.equals(book.getLogs()[i]))).toEqual([true, true])
})
