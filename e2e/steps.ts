import type { Page } from 'playwright-core'
import { demoDriver } from 'simulation/backend/seed'

export async function logIn(page: Page, url: string, email = demoDriver.email) {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await page.goto(url)
  await press('LOG IN')
  await page.getByRole('textbox', { name: 'Email' }).fill(email)
  await page.getByRole('textbox', { name: 'Password' }).fill(demoDriver.password)
  await press('LOGIN')
  await press('DONE')
}

export async function typeInto(page: Page, name: string, text: string) {
  const field = page.getByRole('textbox', { name, exact: true }).last()
  // This waits until no prompt covers the field.
  await field.click()
  await field.fill(text)
}

/** Connects to the simulated module. Its first driver has to enter the number of the truck. */
export async function connectModule(page: Page, simulatorPort: number, truck?: string) {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  await press('Debug')
  await typeInto(page, 'ELD Simulator Hostname/IP:', `localhost:${simulatorPort}`)
  await press('Close')
  await chooseModule(page, truck)
}

/** Connects to the module from the dashboard, and returns there. */
export async function chooseModule(page: Page, truck?: string) {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  await press('Device status: OFFLINE')
  await press('PT30 123456')
  if (truck) {
    await press('CONNECT')
    await typeInto(page, 'CMV POWER UNIT NUMBER', truck)
    await press('UPDATE')
  }
  await page.getByText('ONLINE', { exact: true }).waitFor()
  await press('BACK')
}

/**
 * Shortens the app's pauses between requests. They protect the backend, but a test has few drivers.
 * Pauses that are longer than `longestMs` stay as they are.
 */
export const hurry = (page: Page, longestMs = 3_600_000) =>
  page.addInitScript(longest => {
    const { setTimeout } = window
    const shorten = (callback: () => void, ms = 0, ...args: []) =>
      setTimeout(callback, ms > longest ? ms : ms / 10, ...args)
    Object.assign(window, { setTimeout: shorten })
  }, longestMs)

/** Returns functions for what a driver does with the phone. */
export const drive = (page: Page) => ({
  press: (name: string | RegExp) =>
    page.getByRole('button', { name }).or(page.getByRole('radio', { name })).last().click(),
  type: (name: string, text: string) => typeInto(page, name, text),
  /**
   * Waits until the graph describes these hours to screen readers. After a clock change, the hours
   * off duty would be different.
   */
  see: (driving: string, onDuty: string) =>
    page
      .getByRole('img', { name: `driving ${driving}, on duty ${onDuty}` })
      .last()
      .waitFor(),
})

/** Syncs logs and requests immediately, not some seconds after the latest change. */
export async function refresh(page: Page) {
  await drive(page).press('REFRESH')
  await page.getByText('Refreshing...').waitFor({ state: 'detached' })
}

/** Waits until the browser's history matches the screens. Until then, loading a page would fail. */
export const waitForHistory = (page: Page) => page.waitForFunction(() => !history.state?.step)

export async function reload(page: Page) {
  await waitForHistory(page)
  await page.reload()
}

export async function drawSignature(page: Page) {
  const { mouse } = page
  const pad = page.getByRole('img', { name: 'Area to draw your signature in' })
  // This waits until the screen has stopped moving.
  await pad.hover()
  const { x, y } = (await pad.boundingBox())!
  await mouse.move(x + 60, y + 80)
  await mouse.down()
  await mouse.move(x + 160, y + 30, { steps: 5 })
  await mouse.move(x + 260, y + 110, { steps: 5 })
  await mouse.up()
}
