import type { Page } from 'playwright-core'
import { demoDriver } from 'simulation/backend/seed'

export async function logIn(page: Page, url: string) {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await page.goto(url)
  await press('LOG IN')
  await page.getByRole('textbox', { name: 'Email' }).fill(demoDriver.email)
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

/** From the log-in to the dashboard of a driver who has connected the simulated module. */
export async function connectModule(page: Page, url: string, simulatorPort: number) {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  await logIn(page, url)
  await press('CONTINUE')
  await press('Debug')
  await page.getByRole('textbox').last().fill(`localhost:${simulatorPort}`)
  await press('Close')
  await press('Device status: OFFLINE')
  await press('PT30 123456')
  await press('CONNECT')
  await typeInto(page, 'CMV POWER UNIT NUMBER', 'T-1')
  await press('UPDATE')
  await page.getByText('ONLINE').waitFor()
  await press('BACK')
}
