import type { Page } from 'playwright-core'
import { expect, vi } from 'vitest'
import { findReachFaults } from './findReachFaults'
import { drive, logIn } from './steps'

/** Opens the screens that drivers need on the road, and checks that all controls can be reached. */
export async function reachControls(page: Page, url: string, maxWaitMs: number) {
  const { press } = drive(page)
  const look = async (name: string) => {
    await page.getByText(name).last().waitFor()
    // Retry, because screens and prompts may still be moving.
    await vi.waitFor(async () => expect(await findReachFaults(page), name).toEqual([]), maxWaitMs)
  }
  await page.goto(url)
  await press('SIGN UP')
  await look('Already have an account?')
  await logIn(page, url)
  await look('The following issues')
  await press('CONTINUE')
  await press('Duty status: OFF DUTY')
  await look('SELECT DUTY STATUS')
  await press('BACK')
  await press('MENU')
  await look('DOT Inspection')
  await press('Log History')
  await press('REFRESH')
  await press(/Pending Issues/)
  await press(/^Fleet Manager Log Edits/)
  await look('Accept or Reject This Event')
  // The driver must be able to read all of what changes. Other texts may end with an ellipsis.
  const oldStatus = page.getByText('ON DUTY NOT DRIVING', { exact: true }).last()
  expect(await oldStatus.evaluate(text => text.scrollWidth <= text.clientWidth)).toBe(true)
  await press('CANCEL')
  await look('INSERT DUTY STATUS')
  await press('SIGN LOG')
  await look('I hereby certify')
  await press('ADD A SIGNATURE')
  await look('SAVE SIGNATURE')
  await press('CANCEL')
  await press('CANCEL')
  await press('BACK')
  await press('MENU')
  await press('DOT Inspection')
  await press('VIEW LOGS ON PHONE')
  await press('CONFIRM')
  await look('Number of days to inspect?')
  await press('BEGIN INSPECTION')
  await look('ZOOM')
  await press('DONE')
  await press('MENU')
  await press('Driver Profile')
  await press(/LICENSE/)
  await look('DRIVER LOGIN/EMAIL')
  await press('BACK')
  await press('MENU')
  await press('Documents')
  await press('Create Fuel Receipt')
  await look('Amount in USD')
}
