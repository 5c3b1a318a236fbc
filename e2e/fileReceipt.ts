import type { Page } from 'playwright-core'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { expect } from 'vitest'
import { drive, hurry, logIn, refresh } from './steps'

/** Without past logs that a log-out would ask about. */
const email = 'priya@korvanta.example'

interface Surroundings {
  url: string
  office: BackendServer
  /** The address of the office. */
  officeUrl: string
  openPage: () => Promise<Page>
}

/** A receipt is photographed out of reach of the office, sent later, and seen on the next phone. */
export async function fileReceipt({ url, office, officeUrl, openPage }: Surroundings) {
  const page = await openPage()
  await hurry(page)
  const { press, type } = drive(page)
  await logIn(page, url, email)
  const requests = `${officeUrl}/**`
  await page.route(requests, route => route.abort())

  await openPapers(page)
  await press('Create Fuel Receipt')
  await type('Gallons', '112.4')
  await type('Amount in USD', '412.77')
  const chooser = page.waitForEvent('filechooser')
  await press('SCAN')
  await press('Image Library')
  await (await chooser).setFiles('assets/dashboard.png')
  await page.getByRole('img', { name: 'Photo' }).waitFor()
  await press('SUBMIT')
  await page.getByText('Create Fuel Receipt').waitFor()
  await page.reload()
  await seeReceipt(page)
  expect(office.db.documents.all()).toEqual([])

  await page.unroute(requests)
  await press('DONE')
  await refresh(page)
  await press('MENU')
  await press('Driver Profile')
  await press('Log out')
  await page.getByRole('button', { name: 'LOG IN' }).waitFor()
  expect(office.db.documents.all()).toHaveLength(1)
  await page.context().close()

  const next = await openPage()
  await hurry(next)
  await logIn(next, url, email)
  await seeReceipt(next)
  await next.context().close()
}

async function openPapers(page: Page) {
  const { press } = drive(page)
  await press('MENU')
  await press('Documents')
}

async function seeReceipt(page: Page) {
  const { press } = drive(page)
  await openPapers(page)
  await press('CREATED DOCUMENTS')
  await press(/Fuel Receipt$/)
  const photo = page.getByRole('img', { name: 'Photo' })
  await photo.waitFor()
  expect((await photo.boundingBox())!.height).toBeGreaterThan(100)
  expect(await page.getByLabel('Amount in USD').inputValue()).toBe('412.77')
}
