// @vitest-environment happy-dom
import { SET_LOGS } from 'app/actions/dailyLog/types'
import { BackendError } from 'app/models/BackendError'
import { act } from 'react'
import { refuse } from 'simulation/testing/faults'
import { startPhoneWithOffice } from 'simulation/testing/office'
import { drawScreen, findControls, getName, press, see, type } from 'simulation/testing/screen'
import { expect, test } from 'vitest'
import { DOTInspectionNavigator } from './Navigator'

async function startInspection() {
  const phone = await startPhoneWithOffice()
  await drawScreen(phone, <DOTInspectionNavigator />)
  return phone
}

const isOffered = (name: string) => findControls().map(getName).includes(name)

test('a transfer that is refused can be tried again; the next one starts without a comment', async () => {
  const { server } = await startInspection()
  await press('CONFIRM')
  // Phones add a blank to what they complete.
  await type('OUTPUT FILE COMMENT', 'us5555 ')
  const mend = refuse(server, 'send_report', BackendError.InternalError)
  await press('SEND')
  await see('The server failed to complete the operation.')
  await press('DISMISS')

  mend()
  await press('SEND')
  await see('Please keep the transaction id "12345" for your reference.')
  await press('OK')
  expect(server.db.reports.all().map(report => report.output_file_comment)).toEqual([
    'us5555',
    'us5555',
  ])

  await press('CONFIRM')
  await see('Method of delivery?')
  expect(document.querySelector('textarea')!.value).toBe('')
})

test('the officer pages through the days', async () => {
  await startInspection()
  await press('VIEW LOGS ON PHONE')
  await press('CONFIRM')
  await press('BEGIN INSPECTION')
  await see('U.S. 70hr/8 day Property-Carrying')
  expect(isOffered('Next day')).toBe(false)
  let days = 1
  for (; isOffered('Previous day'); days++) await press('Previous day')
  expect(days).toBe(8)
  expect(isOffered('Next day')).toBe(true)

  await press('DONE')
  await see('How does the officer want to see your logs?')
})

test('a driver without logs is told so', async () => {
  const { dispatch } = await startInspection()
  await press('CONFIRM')
  await act(async () => dispatch({ type: SET_LOGS, logs: [] }))
  await press('SEND')
  await see('There are no logs yet.')
})
