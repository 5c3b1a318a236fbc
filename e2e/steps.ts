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
  // Waits until no prompt lies over it any more.
  await field.click()
  await field.fill(text)
}

/** Connects the simulated module. The first of its drivers names the truck. */
export async function connectModule(page: Page, simulatorPort: number, truck?: string) {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  await press('Debug')
  await typeInto(page, 'ELD Simulator Hostname/IP:', `localhost:${simulatorPort}`)
  await press('Close')
  await chooseModule(page, truck)
}

/** From the dashboard, to the module and back. */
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
 * The client pauses between its requests for the back-end's sake; a test's has few drivers. Longer
 * pauses than the given one stay as they are.
 */
export const hurry = (page: Page, longestMs = 3_600_000) =>
  page.addInitScript(longest => {
    const { setTimeout } = window
    const shorten = (callback: () => void, ms = 0, ...args: []) =>
      setTimeout(callback, ms > longest ? ms : ms / 10, ...args)
    Object.assign(window, { setTimeout: shorten })
  }, longestMs)

/** What a driver does with a phone. */
export const drive = (page: Page) => ({
  press: (name: string | RegExp) =>
    page.getByRole('button', { name }).or(page.getByRole('radio', { name })).last().click(),
  type: (name: string, text: string) => typeInto(page, name, text),
  /** The hours that the graph tells a screen reader. */
  see: (offDuty: string, driving: string, onDuty: string) =>
    page
      .getByRole('img', {
        name: `off duty ${offDuty}, sleeper berth 0:00, driving ${driving}, on duty ${onDuty}`,
      })
      .last()
      .waitFor(),
})

/** Exchanges logs and requests at once, not some seconds after the last change. */
export async function refresh(page: Page) {
  await drive(page).press('REFRESH')
  await page.getByText('Refreshing...').waitFor({ state: 'detached' })
}

/** The browser goes back as the screens do, and a reload meanwhile would be lost. */
export async function reload(page: Page) {
  await page.waitForFunction(() => !history.state?.step)
  await page.reload()
}

export async function drawSignature(page: Page) {
  const { mouse } = page
  const pad = page.getByRole('img', { name: 'Area to draw your signature in' })
  // Waits until the screen has slid in.
  await pad.hover()
  const { x, y } = (await pad.boundingBox())!
  await mouse.move(x + 60, y + 80)
  await mouse.down()
  await mouse.move(x + 160, y + 30, { steps: 5 })
  await mouse.move(x + 260, y + 110, { steps: 5 })
  await mouse.up()
}
