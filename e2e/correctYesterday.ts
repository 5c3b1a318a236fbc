import type { Page } from 'playwright-core'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { expect, vi } from 'vitest'
import { findStore } from './appStore'
import { drawSignature, drive, hurry, logIn, refresh } from './steps'

interface Surroundings {
  url: string
  office: BackendServer
  openPage: () => Promise<Page>
  /** How long a busy machine may take for a step, in milliseconds. */
  maxWaitMs: number
}

/**
 * The driver adds a forgotten break, accepts the office's request, gives the morning's drive to the
 * co-driver, and signs every past day.
 */
export async function correctYesterday({ url, office, openPage, maxWaitMs }: Surroundings) {
  const page = await openPage()
  await hurry(page)
  const { press, type, see } = drive(page)
  await logIn(page, url)
  await press('CONTINUE')
  await press('MENU')
  await press('Log History')
  await press(/UNSIGNED$/)
  await see('7:00', '1:20')
  await insert(page, ['12', '50'], 'OFF DUTY')
  await see('7:00', '0:40')
  await insert(page, ['1', '20'], 'ON DUTY')
  await see('7:00', '0:50')

  await press('BACK')
  await press('REFRESH')
  await press(/2 Pending Issues/)
  await press(/^Fleet Manager Log Edits/)
  await press('ACCEPT')
  await see('7:00', '0:40')
  await press('ACCEPT')
  await see('7:00', '0:50')
  await press('ACCEPT')
  await press('FINISH')
  await press('Trip configuration: REVIEW')
  await press('Add Co-Driver')
  await type('SEARCH CO-DRIVERS', 'marcus')
  await press('Search')
  await press(/^Marcus Oyelaran/)
  await press('CONFIRM')
  await press('CONFIRM')
  await see('7:00', '0:40')
  await press(/^ON DUTY DRIVING, 4 hr/)
  await press('Apply to Co-Driver')
  // "Apply to Co-Driver" stays on the page, hidden by the new screen.
  await press(/^APPLY$/)
  await press('BACK')

  const coDriverPage = await openPage()
  await hurry(coDriverPage)
  const coDriver = drive(coDriverPage)
  await logIn(coDriverPage, url, 'codriver@korvanta.example')
  await coDriver.press('CONTINUE')
  await coDriver.press('MENU')
  await coDriver.press('Log History')
  await coDriver.press(/2 Pending Issues/)
  await coDriver.press(/^Assign Driving Records/)
  await coDriver.press('ACCEPT')
  await coDriver.press('FINISH')
  await coDriver.see('4:00', '0:00')
  await coDriver.press('BACK')
  await refresh(coDriverPage)

  await refresh(page)
  await press(/UNSIGNED$/)
  await see('3:00', '4:40')
  // The driver signs offline. The signature is sent once the phone is online again.
  await page.context().setOffline(true)
  await press(/^You must sign this log/)
  await press('ADD A SIGNATURE')
  await drawSignature(page)
  await press('CONFIRM')
  await press('AGREE')
  await page.context().setOffline(false)

  // The day before was already signed. An edit undoes that, but the saved signature can be reused.
  await page.getByRole('button', { name: 'CREATE LOG' }).first().waitFor()
  await page
    .getByRole('button', { name: /SIGNED$/ })
    .nth(1)
    .click()
  await insert(page, ['12', '50'], 'OFF DUTY')
  await press(/^You must sign this log/)
  await page.getByText('Saved Signature').waitFor()
  await press('AGREE')
  await page
    .getByRole('button', { name: /\bSIGNED$/ })
    .nth(6)
    .waitFor()
  expect(await page.getByRole('button', { name: /UNSIGNED$/ }).count()).toBe(0)

  for (const phone of [page, coDriverPage]) {
    const here = await summarizeLogs(phone)
    const summarizeServer = () =>
      office.db.logBooks
        .get(here.driverId)
        ?.logs.map(log => [log.date, log.is_signed, log.eld_events?.length])
    await vi.waitFor(() => expect(summarizeServer()).toEqual(here.logs), maxWaitMs)
  }
  await page.reload()
  await page.getByRole('button', { name: 'MENU' }).first().waitFor()
  expect((await summarizeLogs(page)).logs.slice(0, -1).every(([, isSigned]) => isSigned)).toBe(true)
  await Promise.all([page.context().close(), coDriverPage.context().close()])
}

async function insert(page: Page, [hour, minute]: readonly [string, string], status: string) {
  const { press, type } = drive(page)
  const pick = (name: string) => page.getByRole('radio', { name, exact: true }).last().click()
  await press('INSERT DUTY STATUS')
  await press('TIME')
  await pick(hour)
  await pick(minute)
  await pick('PM')
  await press('CONFIRM')
  await type('LOCATION', 'MN Owatonna')
  await type('NOTES', 'Coffee')
  await press(status)
  await press('UPDATE')
}

/** Returns the date of each log, whether it is signed, and its number of events. */
async function summarizeLogs(page: Page) {
  const store = await findStore(page)
  return store.evaluate(({ getState }) => {
    const { dailyLogs, user } = getState()
    const logs = dailyLogs.all.map(log => [log.date, log.isSigned, log.eldEvents.length] as const)
    return { driverId: user!.remoteId!, logs }
  })
}
