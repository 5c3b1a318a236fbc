/*
 * Plays a day with two phones, one truck module and one office, and finally compares what the
 * phones show with what the office has stored. The first driver delivers a load, loses the office
 * on the way and lets go of the module, which the second driver then takes over to drive past
 * midnight. Both sign the past day and sync twice before the comparison. The steps share one
 * simulated clock and build on each other, so the notes, messages and driving times expected at
 * the end depend on their order.
 */
import type { Page } from 'playwright-core'
import { demoDriver } from 'simulation/backend/seed'
import { expect } from 'vitest'
import type { listen } from '../tools/backend/listen'
import { compareRecords, readPhone } from '../tools/day/compareRecords'
import type { listen as listenForPhones } from '../tools/simulator/listen'
import { findStore } from './appStore'
import type { DayClock } from './DayClock'
import { deliverLoad, formNotices, remark, tripSteps } from './deliverLoad'
import { checkReceipt, fileReceipt } from './fileReceipt'
import { connectModule, drawSignature, drive, hurry, logIn, refresh, waitForHistory } from './steps'
import type { WaitingTruck } from './WaitingTruck'

interface Surroundings {
  clock: DayClock
  truck: WaitingTruck
  simulator: Awaited<ReturnType<typeof listenForPhones>>
  url: string
  office: Awaited<ReturnType<typeof listen>>
  /** Starts the office again with the same data and address. */
  reopenOffice: () => ReturnType<typeof listen>
  openPage: (width?: number, height?: number) => Promise<Page>
  /** How long a busy machine may take for a step, in milliseconds. */
  maxWaitMs: number
}

/** Drivers without past logs, because they would have to sign those, too. */
const driver = 'priya@korvanta.example'
const coDriver = 'codriver@korvanta.example'

/** Two drivers share a truck from before dawn until after midnight. */
export async function liveOneDay(surroundings: Surroundings) {
  const { clock, truck, simulator, url, reopenOffice, openPage, maxWaitMs } = surroundings
  // This changes during the day: `loseNetwork` closes the first office, and `reopenOffice` returns
  // a new one. The checks at the end have to read from the new one.
  let { office } = surroundings
  const { office: dispatcher } = office.backend
  await dispatcher.setDispatcher({ is_quiet: true })
  // The first trip turns on trips for all drivers of the carrier.
  await dispatcher.dispatchTrip({ driver_email: demoDriver.email })

  const [page, nextPage] = await Promise.all([openPage(), openPage(360, 640)])
  await Promise.all([clock.add(page), clock.add(nextPage)])
  // With a limit of 500, a timer of 400 ms takes 40 ms, while one of 5,000 ms keeps its length.
  // Like the clock, this is set up before `logIn` loads the app.
  await Promise.all([hurry(page, 500), hurry(nextPage, 500)])
  await page.context().grantPermissions(['geolocation'])
  await Promise.all([logIn(page, url, driver), logIn(nextPage, url, coDriver)])
  const { press } = drive(page)
  await connectModule(page, simulator.port, 'T-1')
  await choose(page, 'OFF DUTY', 'ON DUTY NOT DRIVING', 'Early start')
  const both = { driver_email: driver, codriver_email: coDriver }
  const { id: tripId } = await dispatcher.dispatchTrip(both)
  await press('Trip workflow')
  await press('REFRESH')
  await page.getByRole('button', { name: 'START TRIP' }).waitFor()
  await press('BACK')

  await deliverLoad({
    page,
    truck,
    maxWaitMs,
    async whileDriving() {
      await dispatcher.writeMessage({ driver_email: driver, text: 'Dock 4 is open' })
      await page.getByRole('button', { name: 'Messages: 1 unread' }).waitFor()
    },
    async atPickup() {
      await press(/^Messages/)
      await press(/Dock 4 is open/)
      await write(page, 'At gate 17')
    },
    // Reads `office` when it is called. The variable isn't reassigned until `deliverLoad` has
    // finished, so this closes the first office.
    loseNetwork: () => office.close(),
  })

  await truck.drive(page, 80, () => truck.loseModule(page, 2))
  await clock.leap(5)
  await press('CHANGE STATUS')
  await choose(page, 'ON DUTY', 'OFF DUTY', 'Breakfast')
  // The office is still closed here, so the phone has to keep the receipt until it can send it.
  await fileReceipt(page, 'Diesel in Ottumwa')
  office = await reopenOffice()
  await press('MENU')
  await press("Today's Trip")
  // The first phone disconnects before the second one connects to the same simulator.
  await press('Device status: ONLINE')
  await press('PT30 123456')
  await page.getByText('OFFLINE', { exact: true }).waitFor()
  await press('BACK')

  const next = drive(nextPage)
  await connectModule(nextPage, simulator.port)
  await choose(nextPage, 'OFF DUTY', 'ON DUTY NOT DRIVING', 'My turn')
  await next.press('Duty status: ON DUTY NOT DRIVING, daily log')
  await next.press('TRIP CONFIGURATION: CHANGE')
  await next.type('SHIPPING DOCUMENT NUMBER', 'L-20911')
  await next.type('TRAILER NUMBER 1', '53-118')
  await next.press('CONFIRM')
  await next.press('BACK')
  // Wait until 11:15 pm. A driver who has worked since breakfast may no longer drive by then.
  await truck.rest(nextPage, 17 * 60)
  await truck.drive(nextPage, 70)
  await clock.leap(5)
  await next.press('CHANGE STATUS')

  await next.press('MENU')
  await next.press('DOT Inspection')
  await next.press('VIEW LOGS ON PHONE')
  await next.press('CONFIRM')
  await next.press('BEGIN INSPECTION')
  await next.press('Previous day')
  // Driving starts at about 11:15 pm, so some 45 minutes of it belong to the previous day. The
  // pattern accepts 0:40 to 0:49.
  await seeDriving(nextPage, /driving 0:4\d/)
  await next.press('DONE')

  await Promise.all([sign(page, /driving 1:3\d/), sign(nextPage, /driving 0:4\d/)])
  // Both phones have to send their changes before either can fetch the other's. That is why they
  // sync, let the clock pass the next check, and sync again. Only the second result is compared.
  await Promise.all([syncUntilIdle(page), syncUntilIdle(nextPage)])
  // This is how often a phone checks for changes from the other one.
  await clock.leap(15)
  const shown = await Promise.all([syncUntilIdle(page), syncUntilIdle(nextPage)])
  const { unlawful } = await compareRecords(
    office.backend,
    shown,
    {
      notes: ['Early start', 'Breakfast', 'My turn'],
      messages: ['Dock 4 is open', 'At gate 17', ...formNotices],
      receipts: ['Diesel in Ottumwa'],
      inspections: [remark],
      tripId,
    },
    tripSteps,
  )
  const { id } = office.backend.db.loggers.find(({ serial_number }) => serial_number === '123456')!
  // The module's raw data is stored under the id of its logger, and at least one entry must have
  // arrived.
  expect(await office.backend.db.readAppended(`rawData-${id}`)).not.toEqual([])
  // The late drive has to cause exactly this one violation. Another one, or none, fails the test.
  expect(unlawful.map(({ subtype }) => subtype)).toEqual(['SHIFT_TIME_EXCEEDED'])

  await Promise.all([logOut(page), logOut(nextPage)])
  // The first driver now uses the other phone, which didn't file the receipt.
  await logIn(nextPage, url, driver)
  await checkReceipt(nextPage)
  await Promise.all([page.context().close(), nextPage.context().close()])
}

/**
 * `from` has to match the status on the dashboard, or the first press finds no button. Playwright
 * accepts a part of a name, so "ON DUTY" also finds "ON DUTY NOT DRIVING".
 */
async function choose(page: Page, from: string, to: string, note: string) {
  const { press, type } = drive(page)
  await press(`Duty status: ${from}`)
  // The name is exact here, because a click fails if several options match.
  await page.getByRole('radio', { name: to, exact: true }).click()
  await type('NOTES', note)
  await press('UPDATE')
  await page
    .getByRole('button', { name: `Duty status: ${to}` })
    .last()
    .waitFor()
}

async function write(page: Page, text: string) {
  const field = page.getByRole('textbox', { name: 'Write a message' })
  await field.fill(text)
  await field.press('Enter')
  // Looks for "Sent" within the article of this message, so that an earlier message can't end the
  // wait.
  await page.getByRole('article').filter({ hasText: text }).getByText('Sent').waitFor()
  await drive(page).press('BACK')
  // Use the first one, because the drawer for developers has such a button, too.
  await page.getByRole('button', { name: 'CLOSE', exact: true }).first().click()
}

const seeDriving = (page: Page, driving: RegExp) =>
  page.getByRole('img', { name: driving }).last().waitFor()

async function sign(page: Page, driving: RegExp) {
  const { press } = drive(page)
  await press('MENU')
  await press('Log History')
  await press(/UNSIGNED$/)
  await seeDriving(page, driving)
  await press('You must sign this log')
  const adding = page.getByRole('button', { name: 'ADD A SIGNATURE' })
  // `isVisible` answers immediately, so this first waits until one of the two buttons is there. A
  // driver with a saved signature skips the drawing.
  await adding.or(page.getByRole('button', { name: 'EDIT SIGNATURE' })).waitFor()
  if (await adding.isVisible()) {
    await adding.click()
    await drawSignature(page)
    await press('CONFIRM')
  }
  await press('AGREE')
  // The word boundary keeps "UNSIGNED" from matching, because there is none between its "N" and
  // "S".
  await page.getByRole('button', { name: /\bSIGNED$/ }).waitFor()
}

/** Waits until the phone has sent everything, and returns what it shows. */
async function syncUntilIdle(page: Page) {
  await refresh(page)
  const store = await findStore(page)
  // Failed resources and unsent messages count as well as waiting ones. A single unsent message
  // makes the list one long, and the wait goes on even if no sync is running.
  await page.waitForFunction(({ getState }) => {
    const { messages, sync } = getState()
    const { failedResources, isSyncing, resources } = sync
    return !isSyncing && ![...failedResources, ...resources, ...messages.unsentMessages].length
  }, store)
  // `readPhone` runs in the page, so it can't use variables from outside its own body.
  return store.evaluate(readPhone)
}

async function logOut(page: Page) {
  const { press } = drive(page)
  await press('MENU')
  await press('Driver Profile')
  await press('Log out')
  await page.getByRole('button', { name: 'LOG IN' }).waitFor()
  // `logIn` may load the app again right after this, which would fail while the history still lags
  // behind the screens.
  await waitForHistory(page)
}
