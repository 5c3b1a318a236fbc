import type { Page } from 'playwright-core'
import { expect, vi } from 'vitest'
import { drawSignature, drive, reload } from './steps'
import type { WaitingTruck } from './WaitingTruck'

interface Surroundings {
  page: Page
  truck: WaitingTruck
  whileDriving: () => Promise<unknown>
  /** What the driver does before the load is on the truck. */
  atPickup: () => Promise<unknown>
  loseNetwork: () => Promise<unknown>
  /** How long a busy machine may take for a step, in milliseconds. */
  maxWaitMs: number
}

const shipper = 'Bluestem Warehouse'
const consignee = 'Cold Creek Grocers'

/** The remark by which the test recognizes the trip's inspection. */
export const remark = 'Before the trip'

export const tripSteps = [
  'TRIP_STARTED',
  'TASK_COMPLETED task-1',
  'TASK_COMPLETED task-2',
  'ROUTE_STARTED',
  'ROUTE_COMPLETED',
  'TASK_COMPLETED task-4',
  'TASK_COMPLETED task-5',
  'ROUTE_STARTED',
  'ROUTE_COMPLETED',
  'TASK_COMPLETED task-7',
  'TRIP_COMPLETED',
]

/**
 * The messages about the trip's forms that the dispatcher gets. The last one is written offline.
 */
export const formNotices = ['Finished Loading', 'Departed', 'Empty'].map(
  form => `Form "${form}" has been completed.`,
)

/**
 * Does a whole trip, as the dashboard suggests. The phone goes offline before the second drive, and
 * the page is reloaded during that drive.
 */
export async function deliverLoad(surroundings: Surroundings) {
  const { page, truck, whileDriving, atPickup, loseNetwork, maxWaitMs } = surroundings
  const { press, type } = drive(page)
  /** Waits until the task bar shows this status, and the popups have these titles. */
  const see = (status: string, ...popups: string[]) =>
    vi.waitFor(async () => {
      const bar = page.getByRole('button', { name: 'Trip workflow' }).locator('..')
      const [texts] = await bar.allInnerTexts()
      const titles = await page.getByRole('heading').allInnerTexts()
      expect([titles, texts?.split('\n')]).toEqual([popups, expect.arrayContaining([status])])
    }, maxWaitMs)

  await see('Trip Received', 'You Got a New Trip!')
  await press('REVIEW YOUR TRIP')
  await press('START TRIP')
  await press('BACK')

  await see('Pre-trip', 'Trip Configuration')
  await press('START FORM')
  await type('SHIPPING DOCUMENT/BILL OF LADING', 'L-20911')
  await type('TRAILER NUMBER 1', '53-118')
  await press('SUBMIT')
  await see('Pre-trip', 'Pre-trip Driver Vehicle\nInspection Report (DVIR)')
  await press('START INSPECTION')
  for (const step of [2, 3, 4]) {
    await press('CONTINUE')
    await page.getByText(`STEP ${step} OF 4`).waitFor()
  }
  await type('REMARKS', remark)
  await press('ADD A SIGNATURE')
  await drawSignature(page)
  await press('CONFIRM')
  await press('FINISH')

  await see(`Get ready to drive to ${shipper}`, 'Start Driving!')
  await press('START DRIVING')
  const toPickup = `En route to pickup location at ${shipper}`
  await see(toPickup)
  await truck.drive(page, 5, async () => {
    await page.getByText('MO-92 West').waitFor()
    await whileDriving()
  })
  await see(toPickup, `Arrived at ${shipper}?`)
  await press('I HAVE ARRIVED')
  await see('At Pickup', 'Finished Loading')
  await atPickup()
  await press('START FORM')
  await type('Weight', '38400')
  await type('Piece Count', '1140')
  await press('CONTINUE')
  await page.getByRole('checkbox', { name: 'Yes' }).click()
  for (const field of ['ETA Date', 'ETA Time']) {
    await press(field)
    await press('Confirm')
  }
  await press('SUBMIT')
  await see('At Pickup', 'Departed')
  await press('START FORM')
  await press('SUBMIT')

  await see(`Get ready to drive to ${consignee}`, 'Start Driving!')
  await loseNetwork()
  await press('START DRIVING')
  const toDropoff = `En route to dropoff location at ${consignee}`
  await see(toDropoff)
  await truck.drive(page, 5, async () => {
    await reload(page)
    await page.getByText('IN MOTION').waitFor()
    await see(toDropoff)
  })
  await page.getByText(`Arrive at ${consignee}`).waitFor()
  await see(toDropoff)
  const upright = page.viewportSize()!
  // This screen has no room for the map.
  await page.setViewportSize({ width: 640, height: 360 })
  await press(`Trip workflow: ${toDropoff}`)
  await page.setViewportSize(upright)
  await press('ARRIVED')
  await press('YES')
  await press('BACK')
  await see('At Dropoff', 'Empty')
  await press('START FORM')
  await type('Pro Number', '7730-4418')
  await type('Weight', '0')
  await type('Piece Count', '0')
  await type('Fuel Level (0 to 8)', '5')
  await press('SUBMIT')
  await see('Trip Complete', 'End Trip')
  await press('END TRIP')
  await see('No Active or Upcoming Trips')
}
