import type { Page } from 'playwright-core'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { demoDriver } from 'simulation/backend/seed'
import { drives } from 'simulation/truck/drives'
import type { PtModule } from 'simulation/truck/PtModule'
import { type Leg, Truck } from 'simulation/truck/Truck'
import { expect, vi } from 'vitest'
import type { listen } from '../tools/backend/listen'
import { connectModule, drawSignature, drive, hurry } from './steps'

interface Surroundings {
  page: Page
  url: string
  office: Awaited<ReturnType<typeof listen>>
  /** With the same data and address. */
  reopenOffice: () => Promise<BackendServer>
  module: PtModule
  simulatorPort: number
  /** How long a busy machine may take for a step, in milliseconds. */
  patience: number
}

const shipper = 'Bluestem Warehouse'
const consignee = 'Cold Creek Grocers'

/**
 * The dashboard leads through a whole trip. Before its second drive the office closes, and on the
 * way the page is loaded again.
 */
export async function deliverLoad(surroundings: Surroundings) {
  const { page, url, office, reopenOffice, module, simulatorPort, patience } = surroundings
  const { press, type } = drive(page)
  /** What the task bar and the popups say. */
  const see = (status: string, ...popups: string[]) =>
    vi.waitFor(async () => {
      const bar = page.getByRole('button', { name: 'Trip workflow' }).locator('..')
      const [texts] = await bar.allInnerTexts()
      const titles = await page.getByRole('heading').allInnerTexts()
      expect([titles, texts?.split('\n')]).toEqual([popups, expect.arrayContaining([status])])
    }, patience)

  const driver = { driver_email: demoDriver.email }
  const { id } = await office.backend.office.dispatchTrip(driver)
  putOnTrip(module, 0, standing)
  await page.context().grantPermissions(['geolocation'])
  // The truck keeps its pace, and so does what waits for it.
  await hurry(page, 500)
  await connectModule(page, url, simulatorPort)
  await see('Trip Received', 'You Got a New Trip!')
  await press('REVIEW YOUR TRIP')
  await press('START TRIP')
  await press('BACK')

  await see('Pre-trip', 'Trip Configuration')
  await press('START FORM')
  await type('SHIPPING DOCUMENT/BILL OF LADING', 'L-20911')
  await press('SUBMIT')
  await see('Pre-trip', 'Pre-trip Driver Vehicle\nInspection Report (DVIR)')
  await press('START INSPECTION')
  for (const step of [2, 3, 4]) {
    await press('CONTINUE')
    await page.getByText(`STEP ${step} OF 4`).waitFor()
  }
  await press('ADD A SIGNATURE')
  await drawSignature(page)
  await press('CONFIRM')
  await press('FINISH')

  await see(`Get ready to drive to ${shipper}`, 'Start Driving!')
  await press('START DRIVING')
  const toPickup = `En route to pickup location at ${shipper}`
  await see(toPickup)
  putOnTrip(module, 9.85, north(0.15), standing)
  await see(toPickup, `Arrived at ${shipper}?`)
  await press('I HAVE ARRIVED')
  await see('At Pickup', 'Finished Loading')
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
  await office.close()
  await press('START DRIVING')
  const toDropoff = `En route to dropoff location at ${consignee}`
  await see(toDropoff)
  putOnTrip(module, 15, north(60))
  await page.getByText('IN MOTION').waitFor()
  await page.reload()
  await page.getByText('IN MOTION').waitFor()
  await see(toDropoff)
  putOnTrip(module, 23, standing)
  await page.getByText('STATIONARY').waitFor()
  await page.getByText(`Arrive at ${consignee}`).waitFor()
  await see(toDropoff)
  const upright = page.viewportSize()!
  // Without room for the map.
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

  const server = await reopenOffice()
  await server.office.dispatchTrip(driver)
  await press('Trip workflow')
  await press('REFRESH')
  await press('START TRIP')
  await press('BACK')
  await see('Pre-trip', 'Trip Configuration')
  const events = server.db.trips.get(id)!.events
  expect(events.map(({ type, task_id }) => [type, task_id].filter(Boolean).join(' '))).toEqual([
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
  ])

  const forms = ['Finished Loading', 'Departed', 'Empty']
  await vi.waitFor(async () => {
    const channels = await server.office.getChannels()
    const texts = channels.flatMap(({ messages }) => messages.map(({ text }) => text))
    expect(texts.filter(text => text.startsWith('Form "'))).toEqual(
      forms.map(form => `Form "${form}" has been completed.`),
    )
  }, patience)
}

const standing: Leg = { minutes: 60 }
const north = (minutes: number): Leg => ({ ...drives.trip.legs[1], minutes })

/** Where the simulator's truck is on the trip after so many minutes, it goes on with these legs. */
function putOnTrip(module: PtModule, minute: number, ...legs: Leg[]) {
  const trip = new Truck(drives.trip.legs, 0, drives.trip.start)
  const { time, ...reading } = trip.read(60_000 * minute)
  module.enter(new Truck(legs, Date.now(), reading))
}
