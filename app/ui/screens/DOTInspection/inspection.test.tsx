// @vitest-environment happy-dom
import { SET_LOGS } from 'app/actions/dailyLog/types'
import { addWizard } from 'app/actions/wizard'
import { BackendError } from 'app/models/BackendError'
import { BusyController } from 'app/ui/components/BusyController'
import { act } from 'react'
import { advanceTime, startClock } from 'simulation/testing/clock'
import { hang, refuse } from 'simulation/testing/faults'
import { startLoggedInPhone } from 'simulation/testing/office'
import {
  drawScreen,
  findControls,
  getName,
  press,
  see,
  type,
  waitFor,
} from 'simulation/testing/screen'
import { expect, test } from 'vitest'
import { DOTInspectionNavigator } from './Navigator'

/**
 * Gives each test its own logged-in phone with the whole navigator on it, so the tests move
 * between screens as a driver does. The phone is returned for access to its server and its store.
 */
async function startInspection() {
  const phone = await startLoggedInPhone()
  await drawScreen(
    phone,
    <BusyController>
      <DOTInspectionNavigator />
    </BusyController>,
  )
  return phone
}

/**
 * InspectLogs passes no callback at the ends of its list, and this checks that the matching
 * control is then absent.
 */
const isOffered = (name: string) => findControls().map(getName).includes(name)

test('a failed FMCSA transfer can be retried, and the next one starts without a comment', async () => {
  const { server } = await startInspection()
  // Sending is the choice already made on the setup screen, so CONFIRM alone opens the transfer
  // form.
  await press('CONFIRM')
  // Phone keyboards add a space after a word that they complete.
  await type('OUTPUT FILE COMMENT', 'us5555 ')
  await press('EMAIL FMCSA')
  // Limits the refusal to email transfers. If the chosen method didn't reach the server, nothing
  // would be refused and the expected error wouldn't appear.
  const isEmail = ({ input }: { input: { protocol: string } }) => input.protocol === 'fmcsa-email'
  const stopFault = refuse(server, 'send_report', BackendError.InternalError, isEmail)
  await press('SEND')
  await see('The server failed to complete the operation.')
  await press('DISMISS')

  stopFault()
  // The comment isn't typed again, which proves that the form kept it after the error.
  await press('SEND')
  await see('Please keep the transaction id "12345" for your reference.')
  await press('OK')
  // The first try had created its report before the sending was refused, so there are two. Both
  // have the comment without the trailing space.
  expect(server.db.reports.all().map(report => report.output_file_comment)).toEqual([
    'us5555',
    'us5555',
  ])

  // OK led back to the setup screen, so this opens a new form, which must not show the earlier
  // comment.
  await press('CONFIRM')
  await see('Method of delivery?')
  expect(document.querySelector('textarea')!.value).toBe('')
})

test('the officer can view the logs on the phone while an FMCSA transfer is slow', async () => {
  const { dispatch, server } = await startInspection()
  const { hangs, stopFault } = hang(server, 'create_report')
  await press('CONFIRM')
  startClock(new Date().toISOString())
  await press('SEND')
  // Waits until the request is really stuck. If the clock moved earlier, the time could pass
  // before the transfer had begun.
  await hangs
  await act(() => advanceTime({ seconds: 21 }))
  await see('Your logs have not reached FMCSA yet.')
  await press('OK')
  await see('Transfer to FMCSA: not received yet')
  await press('VIEW LOGS ON PHONE')
  await press('CONFIRM')
  await press('BEGIN INSPECTION')
  await press('DONE')

  // Lets the server answer at last. The setup screen must then show the result without another
  // SEND.
  stopFault()
  await see('Transferred to FMCSA, transaction id "12345"')
  // Opening the screen again does the same.
  await act(async () => void dispatch(addWizard('dotInspection')))
  await see('Transferred to FMCSA, transaction id "12345"')
})

test('the officer can page through today and the past seven days', async () => {
  await startInspection()
  await press('VIEW LOGS ON PHONE')
  await press('CONFIRM')
  await press('BEGIN INSPECTION')
  await see('U.S. 70hr/8 day Property-Carrying')
  // The reports are generated before the logs open, so the paging control may take a moment to
  // appear.
  await waitFor(() => isOffered('Previous day'))
  expect(isOffered('Next day')).toBe(false)
  let days = 1
  // The count starts at 1 for today and grows with each step back. Seven steps reach the oldest
  // day, where the control disappears, so the result is 8.
  for (; isOffered('Previous day'); days++) await press('Previous day')
  expect(days).toBe(8)
  expect(isOffered('Next day')).toBe(true)

  await press('DONE')
  await see('How does the officer want to see your logs?')
})

test('a driver without logs sees why the FMCSA transfer fails', async () => {
  const { dispatch } = await startInspection()
  await press('CONFIRM')
  // Removes the logs only after the form is open, so that the transfer itself has to report the
  // problem.
  await act(async () => dispatch({ type: SET_LOGS, logs: [] }))
  await press('SEND')
  await see('There are no logs yet.')
  await press('DISMISS')
  await press('CANCEL')
  // The reason must outlast the form: it is still shown on the setup screen after CANCEL.
  await see('Transfer to FMCSA failed: There are no logs yet.')
})
