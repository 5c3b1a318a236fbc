/*
 * Files a fuel receipt with a photo through the app's menus, and later opens it again to check the
 * amount and the picture. `checkReceipt` needs a receipt made by `fileReceipt`, as both use the
 * same amount.
 */
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { drive } from './steps'

/** The text of the created receipt's row, which starts with the time. */
const createdReceipt = /(?<!Create )Fuel Receipt( ?Not sent yet)?$/

/** Creates a fuel receipt with a photo. */
export async function fileReceipt(page: Page, comment: string) {
  const { press, type } = drive(page)
  await openPapers(page)
  await press('Create Fuel Receipt')
  await type('Gallons', '112.4')
  await type('Amount in USD', '412.77')
  await type('Comment', comment)
  // The wait starts before the presses that open the chooser, since an event fired earlier would
  // be missed.
  const chooser = page.waitForEvent('filechooser')
  await press('SCAN')
  await press('Image Library')
  await (await chooser).setFiles('assets/dashboard.png')
  await page.getByRole('img', { name: 'Photo' }).waitFor()
  await press('SUBMIT')
  await page.getByRole('button', { name: createdReceipt }).waitFor()
}

export async function checkReceipt(page: Page) {
  const { press } = drive(page)
  await openPapers(page)
  await press('CREATED DOCUMENTS')
  await press(createdReceipt)
  const photo = page.getByRole('img', { name: 'Photo' })
  await photo.waitFor()
  const { x, height } = (await photo.boundingBox())!
  // A negative x would mean that the photo sticks out on the left, and a small height that the
  // picture is collapsed.
  expect(x).toBeGreaterThanOrEqual(0)
  expect(height).toBeGreaterThan(100)
  expect(await page.getByLabel('Amount in USD').inputValue()).toBe('412.77')
}

async function openPapers(page: Page) {
  const { press } = drive(page)
  await press('MENU')
  await press('Documents')
}
