import { readFile } from 'node:fs/promises'
import type { Page } from 'playwright-core'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { demoDriver } from 'simulation/backend/seed'
import { expect } from 'vitest'
import { findStore } from './appStore'
import { drive, logIn, refresh } from './steps'

/** The driver reclassifies yesterday's drives, then an officer reads and saves the week's logs. */
export async function inspectWeek(page: Page, url: string, { office }: BackendServer) {
  const { press, type } = drive(page)
  await logIn(page, url)
  await press('CONTINUE')
  const store = await findStore(page)
  const { date, startTime } = await store.evaluate(({ getState }) => {
    const { date, startTime } = getState().dailyLogs.all.at(-2)!
    return { date, startTime: startTime.epochMilliseconds }
  })
  const at = (hour: number) => new Date(startTime + hour * 3_600_000).toISOString()
  await office.requestChange({
    driver_email: demoDriver.email,
    date,
    type: 'ASSIGN_UNIDENTIFIED_ELD_EVENTS',
    payload: {
      vehicle: {},
      eld_events: [
        { event_type: 1, event_code: 3, event_time: at(18), event_origin: 1 },
        { event_type: 1, event_code: 4, event_time: at(18.5), event_origin: 1 },
      ],
    },
  })

  await press('MENU')
  await press('Log History')
  await refresh(page)
  await press(/UNSIGNED$/)
  // A scroll bar would push the start of the graph out of the window.
  const rowName = page.getByText('OFF', { exact: true }).last()
  // This waits until the screen has stopped moving.
  await rowName.hover()
  expect((await rowName.boundingBox())!.x).toBeGreaterThanOrEqual(0)
  for (const [drive, use] of [
    [/^ON DUTY DRIVING, 4 hr/, 'OFF DUTY PERSONAL CONVEYANCE'],
    [/^ON DUTY DRIVING, 3 hr/, 'ON DUTY YARD MOVE'],
  ] as const) {
    await press(drive)
    await press(use)
    await type('NOTES', 'Without a load')
    await press('UPDATE')
  }

  await press('BACK')
  await press('MENU')
  await press('DOT Inspection')
  await press('VIEW LOGS ON PHONE')
  await press('CONFIRM')
  await press('BEGIN INSPECTION')
  await press('Previous day')
  for (const name of ['PC', 'YM']) await page.locator('text', { hasText: name }).last().waitFor()
  await press('UNIDENTIFIED LOGS')
  await page
    .getByRole('img', { name: /driving 0:30, on duty/ })
    .last()
    .waitFor()
  for (let day = 2; day < 8; day++) await press('Previous day')
  await page.getByRole('button', { name: 'Previous day', disabled: true }).last().waitFor()

  expect(await share(page)).toBeGreaterThanOrEqual(9)
  await press('DONE')
  await press('CONFIRM')
  await press('BEGIN INSPECTION')
  expect(await share(page)).toBeGreaterThanOrEqual(9)
}

/** Shares the logs as a PDF, and returns its number of pages. */
async function share(page: Page) {
  const [download] = await Promise.all([page.waitForEvent('download'), drive(page).press('SHARE')])
  const pdf = await readFile(await download.path(), 'latin1')
  // Without this, readers of the PDF couldn't copy or search its text.
  expect(pdf).toContain('/ToUnicode')
  return pdf.match(/\/Type \/Page\b/g)!.length
}
