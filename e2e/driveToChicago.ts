/*
 * Plays a long drive by feeding the page positions, and checks both the turns it shows and the
 * ones it speaks. The road data has to arrive before the network is cut, because the search and
 * the route are then done offline. Meanwhile `reportPositions` repeats the current place in the
 * background; `goTo` moves it and `end` stops it. At last the page is reloaded online to check
 * that the vehicle height was kept.
 */
import type { BrowserContext, Geolocation, Page } from 'playwright-core'
import { expect, vi } from 'vitest'
import { findStore } from './appStore'
import { drive, logIn } from './steps'

const kansasCity = { latitude: 39.0997, longitude: -94.5786 }
/** Columbia is on I-70. The position in Chicago is on I-94, before the exit. */
const columbia = { latitude: 38.9691, longitude: -92.3337 }
const chicago = { latitude: 41.8434, longitude: -87.6312 }
const joplin = { latitude: 37.0842, longitude: -94.5133 }

/** Navigates offline from Kansas City to Chicago. The driver also gets onto a wrong road. */
export async function driveToChicago(page: Page, url: string) {
  const context = page.context()
  await context.grantPermissions(['geolocation'])
  // Init scripts run before the page's own scripts on each load, so this has to come before the
  // login. A reload starts an empty list, so `said` is read before that.
  await page.addInitScript(() => {
    const said: string[] = []
    const speak = ({ text }: SpeechSynthesisUtterance) => said.push(text)
    Object.defineProperty(window, 'speechSynthesis', { value: { speak, cancel() {} } })
    Object.assign(window, { said })
  })
  const { press, type } = drive(page)
  // This includes the time for the login, so only the test's own limit applies.
  const roads = page.waitForResponse(/roads/, { timeout: 0 })
  await logIn(page, url)
  await press('CONTINUE')
  await page.getByText('Ready to navigate').waitFor()
  // The response resolves as soon as its headers are there. Going offline before the body is
  // complete would cut off the download.
  await (await roads).finished()
  const { goTo, end } = reportPositions(context, kansasCity)
  // Without a position, the app can't calculate a route.
  const store = await findStore(page)
  await page.waitForFunction(({ getState }) => getState().eld.mappingLocation.latitude, store)
  await context.setOffline(true)

  await type('Destination', 'chicago')
  await press('Search')
  await press(/^\W*Chicago, IL$/)
  await press('CALCULATE ROUTE')
  await type('VEHICLE HEIGHT (feet)', '13.5')
  await press('CONFIRM')
  await press(/^Route 2/)
  await press('START NAVIGATION')

  const seeTurn = (text: string) => page.getByText(text).last().waitFor()
  const readMiles = async () => {
    const text = await page
      .getByText(/^\d+ mi$/)
      .last()
      .textContent()
    return Number.parseInt(text!, 10)
  }
  await seeTurn('Take I-70 East toward')
  const atFirst = await readMiles()
  goTo(columbia)
  await seeTurn('Exit 232 to I-270 East')
  await vi.waitFor(async () => expect(await readMiles()).toBeLessThan(atFirst - 100), 60_000)
  goTo(chicago)
  await seeTurn('Exit 53A for Chicago, IL')

  goTo(joplin)
  await seeTurn('Take MO-66 East')
  end()
  const said = await page.evaluate(() => (window as unknown as { said: string[] }).said)
  expect(said[0]).toMatch(/^Take I-70 East/)
  expect(said.at(-1)).toMatch(/^Take MO-66 East/)
  await press('STOP NAV')
  await seeTurn('Ready to navigate')

  await context.setOffline(false)
  await page.reload()
  await type('Destination', 'denver')
  await press('Search')
  await press(/Denver, CO$/)
  await press('CALCULATE ROUTE')
  const height = page.getByRole('textbox', { name: 'VEHICLE HEIGHT (feet)' })
  await vi.waitFor(async () => expect(await height.inputValue()).toBe('13.5'), 10_000)
}

/** Reports the position regularly, as a phone does. */
function reportPositions(context: BrowserContext, start: Geolocation) {
  let [place, count] = [start, 0]
  const tell = () => {
    // Alternates between two latitudes, so that successive reports differ even while the place
    // stays the same: count 1 adds 0.0001, count 2 adds 0.
    const latitude = place.latitude + 0.0001 * (++count % 2)
    // If the position can't be set, for example because the context is closed, the timer stops.
    context.setGeolocation({ ...place, latitude }).catch(end)
  }
  const timer = setInterval(tell, 500)
  const end = () => clearInterval(timer)
  tell()
  return {
    end,
    goTo(next: Geolocation) {
      place = next
    },
  }
}
