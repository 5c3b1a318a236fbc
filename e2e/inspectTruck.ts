/*
 * Follows a defect report between two phones and the office. The first page files it with two
 * defects and adds the mechanic's signature, and the second page signs the same report, so the
 * office must still hold one record. The second page then files a new report while its requests
 * are aborted, which has to outlast a reload and arrive once they get through again.
 * `beginInspection` takes either page through the same opening steps.
 */
import type { Page } from 'playwright-core'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { expect, vi } from 'vitest'
import { drawSignature, drive, hurry, logIn, reload } from './steps'

interface Surroundings {
  url: string
  office: BackendServer
  /** The address of the office. */
  officeUrl: string
  openPage: () => Promise<Page>
  /** How long a busy machine may take for a step, in milliseconds. */
  maxWaitMs: number
}

/**
 * A driver reports defects on a truck and its trailer, and a mechanic signs on the same phone. The
 * co-driver accepts the repair on another phone, then goes offline and inspects the truck again.
 */
export async function inspectTruck({ url, office, officeUrl, openPage, maxWaitMs }: Surroundings) {
  const [page, nextPage] = await Promise.all([openPage(), openPage()])
  // `hurry` adds an init script, which only affects pages that load later, so it has to come
  // before `logIn` opens the app.
  await Promise.all([hurry(page), hurry(nextPage)])
  await Promise.all([logIn(page, url), logIn(nextPage, url, 'codriver@korvanta.example')])
  const { press, type } = drive(page)
  await press('CONTINUE')
  await beginInspection(page)
  await press('CONTINUE')
  await page.getByText('ADD A TRAILER').waitFor()
  await press('ADD A TRAILER')
  await type('NEW TRAILER NUMBER', '53-201')
  await press('Add trailer')
  for (const [unit, part] of [
    ['Add Vehicle Defect', 'Battery'],
    ['Add Trailer Defect', 'Doors'],
  ]) {
    await press(unit)
    await press(part)
    await type('REMARKS', 'Frozen')
    await press('ADD')
    await press('BACK')
  }
  await press('CONTINUE')
  await press('ADD A SIGNATURE')
  await drawSignature(page)
  await press('CONFIRM')
  await press('FINISH')
  await press('CONFIRM')

  await press(/2 Defects/)
  await press(/^MECHANIC/)
  await press('BEGIN INSPECTION')
  await page.getByRole('switch', { name: 'Defects are corrected.' }).click()
  await press('ADD A SIGNATURE')
  await drawSignature(page)
  await type('FIRST NAME', 'Walt')
  await type('LAST NAME', 'Jankowski')
  await press('CONFIRM')
  await press('FINISH')
  await page.getByText('Walt Jankowski').waitFor()
  await page.getByText('Saved Signature').waitFor()

  const next = drive(nextPage)
  await beginInspection(nextPage)
  await next.press(/2 Defects/)
  await next.press('ADD A SIGNATURE')
  await drawSignature(nextPage)
  await next.press('CONFIRM')
  await next.press('FINISH')
  await next.press('CONTINUE')
  await nextPage.getByText('53-201').last().waitFor()
  expect(await nextPage.getByText('NO DEFECTS ADDED').count()).toBe(2)
  // `toMatchObject` also compares the length of an array, so a second record would fail here. Both
  // signatures have to be on the one report.
  expect(office.db.dvirs.all().map(({ payload }) => payload)).toMatchObject([
    {
      status: 'RESOLVED',
      resolution: 'DEFECTS_CORRECTED',
      reporting_signature: { first_name: 'Dana' },
      followup_signature: { first_name: 'Marcus' },
    },
  ])

  const requests = `${officeUrl}/**`
  // Only requests to the office are aborted. The app itself comes from `url`, so the reload below
  // can still load it.
  await nextPage.route(requests, route => route.abort())
  await next.press('CONTINUE')
  await next.press('FINISH')
  await nextPage.getByText('No Defects', { exact: true }).waitFor()
  await reload(nextPage)
  await nextPage.getByRole('button', { name: 'Duty status' }).last().waitFor()
  // Still one record, which shows that the new report hasn't reached the office and that the phone
  // has to keep it through the reload.
  expect(office.db.dvirs.all()).toHaveLength(1)
  await nextPage.unroute(requests)
  // The phone sends the report in its own time, so this retries until the second record arrives or
  // `maxWaitMs` has passed.
  await vi.waitFor(() => expect(office.db.dvirs.all()).toHaveLength(2), maxWaitMs)
  await Promise.all([page.context().close(), nextPage.context().close()])
}

/** Starts an inspection from the dashboard, and continues to the truck's earlier reports. */
async function beginInspection(page: Page) {
  const { press, type } = drive(page)
  await press('MENU')
  await press(/^Vehicle Inspection/)
  await press('NEW')
  await press('Vehicle: none')
  await type('SEARCH VEHICLES', 'PL')
  await press('Search')
  await press(/PL-102/)
  await press('CONFIRM')
  await type('LOCATION', 'Kansas City, MO')
  await type('ODOMETER', '188204')
  await press('CONTINUE')
  await page.getByText('These are the last 5').waitFor()
}
