/*
 * Tests the built web app in Chromium, from signing up to crash screens. beforeAll builds the app
 * twice, once as it is and once for drivers, and starts one browser and one site that the tests
 * share. The tests run concurrently, so a test that needs a page opens it in a browser context of
 * its own, and a backend gets its own folder. Longer stories are told by helpers, which receive
 * the site's address and often openPage as a function. Servers that a single test starts are
 * closed by that test, and afterAll removes the shared ones together with the builds.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { CANCEL_STOPPED_WHILE_DRIVING, PROMPT_STOPPED_WHILE_DRIVING } from 'app/actions/eld/types'
import { addToastNotificationOfType } from 'app/actions/notifications'
import { UPDATE_HOS } from 'app/actions/violations/types'
import type { HOS } from 'app/models/ModelRegistry'
import { NotificationTypes } from 'app/models/notifications'
import { schema } from 'app/services/localStorage/schema'
import type { Browser, Page } from 'playwright-core'
import { demoDriver } from 'simulation/backend/seed'
import { afterAll, beforeAll, expect, type TestContext, test, vi } from 'vitest'
import { listen } from '../tools/backend/listen'
import { listen as listenForPhones } from '../tools/simulator/listen'
import { findStore } from './appStore'
import { correctYesterday } from './correctYesterday'
import { DayClock } from './DayClock'
import { driveToChicago } from './driveToChicago'
import { launchChromium } from './findChromium'
import { findLookFaults } from './findLookFaults'
import { findReachFaults } from './findReachFaults'
import { inspectTruck } from './inspectTruck'
import { inspectWeek } from './inspectWeek'
import { enlargeText } from './largeText'
import { liveOneDay } from './liveOneDay'
import { reachControls } from './reachControls'
import { hurry, logIn, typeInto } from './steps'
import { talkToOffice } from './talkToOffice'
import { WaitingTruck } from './WaitingTruck'
import { buildWebApp, driverBuild, serve } from './webApp'

/**
 * beforeAll sets these four before any test starts. The tests only read them, which is what lets
 * them run at the same time.
 */
let folder: string
let driverFolder: string
let browser: Browser
let site: Awaited<ReturnType<typeof serve>>

// Applies to tests, not to hooks, so beforeAll has its own limit of ten minutes as its second
// argument.
vi.setConfig({ testTimeout: 900_000 })

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'korvanta-web-'))
  // Lies within the first folder, so afterAll removes both builds, and the data of the backends,
  // with one call.
  driverFolder = join(folder, 'driver')
  ;[browser] = await Promise.all([
    launchChromium(),
    buildWebApp(folder),
    buildWebApp(driverFolder, driverBuild),
  ])
  // Has to wait for the builds, because it serves their files.
  site = await serve(folder)
}, 600_000)

/**
 * How long a step may take, in milliseconds. Busy machines are slow, but a step has to time out
 * before its test does, so that the error shows what was missing.
 */
const maxWaitMs = 100_000

/**
 * Opens a page on which the map can't draw, because a request for a WebGL context gets null, as in
 * a browser without WebGL. Other kinds of canvas, such as 2d, still work.
 */
async function openPage(width = 390, height = 844, isMobile = false) {
  const page = await openPageWithMap(width, height, isMobile)
  // An init script runs before the page's own scripts, and again after each navigation or reload.
  // It belongs to this page alone, not to others in the same context.
  await page.addInitScript(() => {
    // The proxy's apply receives the canvas as the second argument and has to pass it on, because
    // getContext only works when called on a canvas.
    HTMLCanvasElement.prototype.getContext = new Proxy(HTMLCanvasElement.prototype.getContext, {
      apply: (getContext, canvas, [kind, ...options]) =>
        kind.startsWith('webgl') ? null : getContext.call(canvas, kind, ...options),
    })
  })
  return page
}

/** Shows the map, which keeps a processor busy without a graphics card. Only one test needs it. */
async function openPageWithMap(width = 390, height = 844, isMobile = false) {
  const viewport = { width, height }
  // On a computer, the screen is larger than the window.
  const screen = isMobile ? viewport : { width: 1920, height: 1080 }
  // A new context has its own storage, so concurrent tests don't see each other's logins or
  // databases. It also means that closing the context closes all pages of a test.
  const context = await browser.newContext({ viewport, screen, isMobile })
  // Covers Playwright's own steps, such as click and waitFor. vi.waitFor doesn't know this limit,
  // so its callers pass maxWaitMs themselves.
  context.setDefaultTimeout(maxWaitMs)
  return context.newPage()
}

/** Starts a backend, and a site with an app that uses it. Both close at the end of the test. */
async function openOffice(name: string, onTestFinished: TestContext['onTestFinished']) {
  // The name becomes the folder of the backend's data, so two tests must not use the same one.
  const office = await listen({ folder: join(folder, name) })
  const site = await serve(folder, { API_URL: office.url, USE_MOCK_BACKEND: 'no' })
  // Registered with the test rather than written at its end, so that it also runs when the test
  // fails. The promise is returned to make Vitest wait until the backend has closed.
  onTestFinished(() => {
    site.close()
    return office.close()
  })
  return { office, site }
}

// The browser or the site may be unset if beforeAll failed halfway, hence the question marks. The
// folder goes last, because the site serves files from it.
afterAll(async () => {
  await browser?.close()
  site?.close()
  await rm(folder, { recursive: true, force: true })
})

// Uses the build for drivers with a backend of its own, then logs in a second driver on the same
// page to see whether anything of the first one is left.
test.concurrent('a new driver can sign up, work for a day and log out', async ({
  onTestFinished,
}) => {
  const { backend, url, close } = await listen({ folder: join(folder, 'backend') })
  const site = await serve(driverFolder, { API_URL: url })
  onTestFinished(() => {
    site.close()
    return close()
  })
  const page = await openPage()
  await hurry(page)
  // Takes the last match, because a dialog or a screen that opens later usually comes later in the
  // document, and a click on several matches would fail. A name also matches as part of a longer
  // one.
  const press = (name: string) =>
    page.getByRole('button', { name }).or(page.getByRole('radio', { name })).last().click()
  const type = (name: string, text: string) => typeInto(page, name, text)
  const email = 'nia@korvanta.example'
  const place = 'Kansas City, MO'

  await page.goto(site.url)
  await press('SIGN UP')
  // This isn't a complete address, so the field shows an error. The full address replaces it after
  // the switch has been pressed.
  await type('Email', 'nia')
  // The switch moves away from the pointer when the field above it shows its error.
  await page.getByRole('switch').click()
  await type('Email', email)
  await type('Password', 'driver-2')
  await type('Confirm Password', 'driver-2')
  await press('SIGN UP')
  await type('FIRST NAME', 'Nia')
  await type('LAST NAME', 'Fairbanks')
  await press('CDL STATE')
  await press('IN - INDIANA')
  await type('DRIVER LICENSE NUMBER', 'F1234567')
  await press('CONTINUE')
  await press('FINISH')

  await press('FIND YOUR CARRIER')
  await type('SEARCH CARRIERS', 'prairie')
  await press('Search')
  await press('Prairie Lantern Freight')
  await press('REQUEST')
  // The office can only answer a request that exists, so wait until the app shows it as pending.
  await page.getByText('PENDING').waitFor()
  // The test plays the part of the office here, directly in the backend. The app learns of the
  // answer through REFRESH.
  await backend.office.answerDriver({ carrier_id: '100', driver_email: email, status: 'ACCEPTED' })
  await press('REFRESH')
  await press('CONFIRM')
  await press('ALLOW, Location')
  await press('DONE')

  await press('Duty status: OFF DUTY')
  await press('ON DUTY NOT DRIVING')
  await press('Vehicle: none')
  await type('SEARCH VEHICLES', 'PL-102')
  await press('Search')
  await press('PL-102')
  await press('CONFIRM')
  await type('CURRENT LOCATION', place)
  await press('UPDATE')
  // A locator searches again each time it is used, so this one and the counter below still work
  // after the reload.
  const status = page.getByRole('button', { name: 'Duty status: ON DUTY NOT DRIVING' }).last()
  await status.waitFor()
  const counter = page.getByRole('button', { name: 'TIME NOT DRIVING' })
  // Wait until a counter that has restarted would differ from one that continues.
  await counter.filter({ hasNotText: /00:00:0[01]/ }).waitFor()
  // For example, 00:00:02 before the reload.
  const counted = await counter.textContent()
  await page.reload()
  await status.waitFor()
  // The texts can be compared as they are, because the digits have a fixed width and the rest is
  // the same. A counter at 00:00:05 passes, but one that restarted at 00:00:00 would come before
  // 00:00:02 and fail.
  expect((await counter.textContent())! >= counted!).toBe(true)

  await press('MENU')
  await press('Documents')
  await page.getByText('Create Fuel Receipt').waitFor()
  await press('MENU')
  await press('Driver Profile')
  await press('Log out')
  // The backend's records are read only after the login button is back, when logging out has
  // finished.
  await page.getByRole('button', { name: 'LOG IN' }).waitFor()
  const uploaded = backend.db.logBooks
    .all()
    .at(-1)!
    .logs.flatMap(log => log.eld_events)
  // One event with these three values is enough. Its other fields and the other events don't
  // matter.
  expect(uploaded).toContainEqual(
    expect.objectContaining({ event_type: 1, event_code: 4, location_description: place }),
  )

  // The page isn't reloaded and keeps its storage, so data of the first driver could still show up
  // if logging out had left it behind.
  await press('LOG IN')
  await type('Email', 'codriver@korvanta.example')
  await type('Password', demoDriver.password)
  await press('LOGIN')
  await press('DONE')
  await press('Duty status: OFF DUTY')
  await page.getByRole('button', { name: 'Vehicle: none' }).waitFor()
  // Includes text that is in the document but hidden, so screens that lie beneath others are
  // searched too.
  const everything = await page.locator('body').textContent()
  // Shows that the second driver's data has arrived. Without this, an empty page would pass the
  // checks below.
  expect(everything).toContain('Marcus Oyelaran')
  for (const trace of ['Nia', email, place, 'PL-102']) expect(everything).not.toContain(trace)
  await page.context().close()
})

// Searches the scripts of both builds for the email address of the demo driver.
test.concurrent('a build for drivers contains no demo accounts or simulated services', async () => {
  const holdsAccounts = async (folder: string) => {
    const scripts = join(folder, '_expo/static/js/web')
    // Lists only the files directly in this folder. The driver build lies elsewhere within the
    // first build's folder, so the two don't mix.
    const texts = (await readdir(scripts)).map(name => readFile(join(scripts, name), 'utf8'))
    return (await Promise.all(texts)).some(text => text.includes(demoDriver.email))
  }
  // The first build has to contain the address. This proves that the search works, and that false
  // for the second build means something.
  expect([await holdsAccounts(folder), await holdsAccounts(driverFolder)]).toEqual([true, false])
})

test.concurrent('two drivers share a truck for a day, and all records agree', async ({
  onTestFinished,
}) => {
  // Twenty to five in the morning at six hours behind UTC, which is 10:40 UTC.
  const clock = new DayClock('2024-01-15T04:40-06:00')
  onTestFinished(clock.end)
  // Whatever is created in here takes its time from the clock. The truck, for example, reads the
  // time as soon as it is constructed.
  await clock.run(async () => {
    const { office, site } = await openOffice('day', onTestFinished)
    const truck = new WaitingTruck(clock)
    const simulator = await listenForPhones({ modules: [truck.module] })
    onTestFinished(simulator.close)
    // Starts the office again with the same data and at the same port, so an app that was given
    // the old address can reach it again. Each office that is reopened gets its own cleanup.
    const reopenOffice = async () => {
      const port = Number(new URL(office.url).port)
      const reopened = await listen({ folder: join(folder, 'day'), port })
      onTestFinished(reopened.close)
      return reopened
    }
    const { url } = site
    await liveOneDay({ clock, truck, simulator, url, office, reopenOffice, openPage, maxWaitMs })
  })
})

test.concurrent('driver, office and co-driver can correct the log of yesterday, and every day gets signed', async ({
  onTestFinished,
}) => {
  const { office, site } = await openOffice('logs', onTestFinished)
  // Gets openPage instead of a page, so that the helper can open pages by itself, each with
  // separate storage.
  await correctYesterday({ url: site.url, office: office.backend, openPage, maxWaitMs })
})

test.concurrent('an officer can read and save the logs of a week, twice', async ({
  onTestFinished,
}) => {
  const { office, site } = await openOffice('inspection', onTestFinished)
  const page = await openPage()
  await inspectWeek(page, site.url, office.backend)
  await page.context().close()
})

test.concurrent('defects that a driver reports get repaired, and the next driver of the truck accepts this', async ({
  onTestFinished,
}) => {
  const { office, site } = await openOffice('trucks', onTestFinished)
  await inspectTruck({
    url: site.url,
    office: office.backend,
    officeUrl: office.url,
    openPage,
    maxWaitMs,
  })
})

test.concurrent('drivers and the office can chat, and a lost connection costs no message', async ({
  onTestFinished,
}) => {
  const office = await listen({ folder: join(folder, 'chat') })
  const site = await serve(folder, { API_URL: office.url, USE_MOCK_BACKEND: 'no' })
  // Closes the site before the backend that it points to, whether the test passes or not.
  onTestFinished(() => {
    site.close()
    return office.close()
  })
  await talkToOffice({ url: site.url, office: office.backend, officeUrl: office.url, openPage })
})

test.concurrent('a driver can navigate to a town offline', async () => {
  // Needs the page that keeps WebGL, because the map can't draw on one from openPage.
  const page = await openPageWithMap()
  await driveToChicago(page, site.url)
  await page.context().close()
})

/**
 * Loads the app up to its first screen and returns what it logs. The listener is added before the
 * page loads, so the earliest lines are included. It stays active, so the list can still grow
 * after this returns.
 */
async function open(page: Page) {
  const lines: string[] = []
  page.on('console', message => lines.push(message.text()))
  await page.goto(site.url)
  await page.getByRole('button', { name: 'LOG IN' }).waitFor()
  return lines
}

test.concurrent('the app starts in the right order, even after a reload', async () => {
  const page = await openPage()
  // The first round starts with empty storage and has to create the database. The second one loads
  // the same page again, finds the database, and must not migrate it.
  for (const migrations of [true, false]) {
    const lines = await open(page)
    // Takes the state out of each line that has one, such as RUNNING from "app loading
    // state=RUNNING". Other lines give an empty list, which flatMap drops.
    const states = lines.flatMap(line => line.match(/app loading state=(\w+)/)?.[1] ?? [])
    // Compares the whole list, so a state that is repeated, missing or out of order fails.
    expect(states).toEqual(['INIT_SERVICES', 'INIT_SAGAS', 'RUNNING'])
    expect(lines.some(line => line.includes('migrating database'))).toBe(migrations)
    expect(
      lines.some(line => line.includes(`database is at version=${schema.latestVersion}`)),
    ).toBe(true)
    const troubles = lines.filter(line => / (WARN|ERROR) /.test(line))
    // On a busy machine, the app warns that the database is slow.
    expect(troubles.filter(line => !line.includes('holds the database queue'))).toEqual([])
    // Otherwise, the listener of the first round would go on collecting during the second.
    page.removeAllListeners('console')
  }
  await page.context().close()
})

test.concurrent('a second window says why it is waiting, and continues once the first one is closed', async () => {
  const first = await openPage()
  await open(first)
  // Opened in the same context, so that both windows share one database. A page from openPage
  // would have its own and wouldn't need to wait.
  const second = await first.context().newPage()
  await second.goto(site.url)
  const reason = second.getByText('Korvanta is open in another window.')
  await reason.waitFor()
  await first.close()
  await second.getByRole('button', { name: 'LOG IN' }).waitFor()
  // The message has to go away once the app has started, not just be joined by the first screen.
  expect(await reason.isVisible()).toBe(false)
  await second.context().close()
})

test.concurrent('the app starts once the database files of a closed page are free', async () => {
  const page = await openPage()
  // Creates the database files, one of which gets locked below.
  await open(page)
  // A page without the app locks a file, like a database worker that outlives its page.
  await page.goto(`${site.url}/icon.svg`)
  // Any file of the database will do, so this takes the first one. An open writable stream locks
  // its file against the exclusive access that a database worker needs. The stream is never
  // closed, so the lock lasts until the page closes.
  await page.evaluate(async () => {
    const root = await navigator.storage.getDirectory()
    const folder = await root.getDirectoryHandle('expo-sqlite')
    const { value: file } = await folder.values().next()
    await (file as FileSystemFileHandle).createWritable()
  })
  const next = await page.context().newPage()
  // Counts the loads of the new page. The first comes from goto, so the second can only be the
  // app's own reload. The wait is set up before goto, or the first load could be missed.
  let loads = 0
  // The app reloads its page because the file is locked.
  const reloaded = next.waitForEvent('load', () => ++loads === 2)
  await next.goto(site.url)
  await reloaded
  // Frees the file, but only after the reload has shown that the app met the lock.
  await page.close()
  await next.getByRole('button', { name: 'LOG IN' }).waitFor()
  await next.context().close()
})

test.concurrent.each([
  [360, 640],
  [390, 844],
  [800, 1280],
])('every control looks as it should at %d × %d', async (width, height) => {
  // As on a phone, the screen is as large as the window here, so sizes that depend on either one
  // agree.
  const page = await openPage(width, height, true)
  await page.goto(`${site.url}/gallery`)
  const title = page.getByRole('heading', { name: 'GALLERY' })
  await title.waitFor()
  // Until the fonts are ready, text has the widths of a fallback font, and measurements would be
  // wrong.
  await page.evaluate(() => document.fonts.ready)
  expect(await findLookFaults(page)).toEqual([])
  // The page is then loaded again, so that the app starts with the large text. With it, the test
  // checks only whether controls can be reached, not how they look.
  await enlargeText(page)
  await page.reload()
  await title.waitFor()
  await page.evaluate(() => document.fonts.ready)
  expect(await findReachFaults(page)).toEqual([])
  await page.context().close()
})

test.concurrent.each([
  [360, 640],
  [640, 360],
])('every control can be reached with the largest text at %d × %d', async (width, height) => {
  // Serves the same build with a different setting, so it needs its own site and leaves the shared
  // one as it is.
  const site = await serve(folder, { APPDEBUG: 'no' })
  const page = await openPage(width, height, true)
  // Comes before the first load, which happens in reachControls.
  await enlargeText(page)
  await reachControls(page, site.url, maxWaitMs)
  await page.context().close()
  site.close()
})

/** Waits until the whole button can be seen and pressed without scrolling. */
const seeButton = (page: Page, name: string) =>
  vi.waitFor(async () => {
    // Runs in the page and tests two points in the middle of the button's width, one pixel inside
    // its top and bottom edges. A point outside the window finds no element, and one that is
    // covered finds another, so both count as not in sight. In a window 320 high, a button from
    // 300 to 340 fails at its lower point.
    const isInSight = await page.getByRole('button', { name }).evaluate(button => {
      const { left, width, top, bottom } = button.getBoundingClientRect()
      // The point may hit the button's text or icon, which is why its descendants count too.
      const isUppermost = (y: number) =>
        button.contains(document.elementFromPoint(left + width / 2, y))
      return isUppermost(top + 1) && isUppermost(bottom - 1)
    })
    // A failed expectation makes vi.waitFor try again, which leaves time for animations and
    // scrolling. The name appears in the message if time runs out.
    expect(isInSight, name).toBe(true)
  }, maxWaitMs)

test.concurrent('the duty status and questions about driving stay visible on a small phone', async () => {
  // The size of a small phone held sideways.
  const page = await openPage(568, 320)
  await logIn(page, site.url)
  await page.getByRole('button', { name: 'CONTINUE' }).waitFor()
  const store = await findStore(page)
  // The store lives in the page, and this is a handle to it. The action is copied into the page,
  // so it may hold only plain data.
  const dispatch = (action: object) =>
    store.evaluate((store, action) => store.dispatch(action as never), action)
  // The question appears while another prompt is open.
  await dispatch({ type: PROMPT_STOPPED_WHILE_DRIVING, secondsRemaining: 30 })
  // An open prompt ignores the back key, although going back from the first screen leaves the app.
  await page.goBack()
  await seeButton(page, 'CONTINUE DRIVING')
  await seeButton(page, 'CHANGE STATUS')
  // Takes back the question, so that the prompt beneath it can be answered.
  await dispatch({ type: CANCEL_STOPPED_WHILE_DRIVING })
  // The name has to be exact, because CONTINUE is also a part of CONTINUE DRIVING.
  await page.getByRole('button', { name: 'CONTINUE', exact: true }).click()

  // Replaces some fields of the driver's hours and keeps the rest of that state. The copy is made
  // in the page, because the hours are an object with methods, which can't be passed from here.
  // The action's type is handed over as an argument, because code in the page can't see this
  // module's imports.
  const changeHours = (changes: Pick<HOS, 'useType'> | Pick<HOS, 'shiftTimeWarningLevel'>) =>
    store.evaluate(
      ({ dispatch, getState }, [type, changes]) => {
        const { violations } = getState()
        const hos = violations.hos!.clone(changes)
        dispatch({ ...violations, type: type as typeof UPDATE_HOS, hos })
      },
      [UPDATE_HOS as string, changes] as const,
    )
  // Each attempt sets the status again before it measures, so a refresh in between only costs one
  // attempt.
  await vi.waitFor(async () => {
    // This is the longest status. The next refresh of the hours replaces it again.
    await changeHours({ useType: 1 })
    const button = page.getByRole('button', { name: 'Duty status: OFF DUTY PERSONAL CONVEYANCE' })
    // Measures the text itself with a range and compares it with the button's box, because text
    // that is too tall can stick out without making the button larger. Only the height is checked.
    const isTextWithin = await button.evaluate(button => {
      const content = document.createRange()
      content.selectNodeContents(button)
      const { top, bottom } = content.getBoundingClientRect()
      const box = button.getBoundingClientRect()
      return box.top <= top && bottom <= box.bottom
    })
    expect(isTextWithin).toBe(true)
  }, maxWaitMs)

  // This screen is too short for the map.
  await page.setViewportSize({ width: 360, height: 560 })
  await dispatch(addToastNotificationOfType(NotificationTypes.YardMoveOff))
  await dispatch(addToastNotificationOfType(NotificationTypes.PersonalConveyanceOff))
  await changeHours({ shiftTimeWarningLevel: 'violation' })
  await page.getByText('You may have exceeded your SHIFT limit.').waitFor()
  // Counting doesn't wait for anything, so the step above first waits for the warning, which was
  // triggered last.
  expect(await page.getByText('DISMISS').count()).toBe(2)
  // Part of the name is enough, whatever the status is at this moment.
  await seeButton(page, 'Duty status')

  // With 80 more pixels of height, wait until the time off duty is shown before looking for the
  // menu button.
  await page.setViewportSize({ width: 360, height: 640 })
  await page.getByText('TIME OFF DUTY').waitFor()
  await seeButton(page, 'MENU')
  await page.context().close()
})

test.concurrent('a prompt shows that it has more text below, until it is scrolled to the end', async () => {
  // Low enough that the text of the prompt doesn't fit.
  const page = await openPage(568, 320)
  await page.goto(`${site.url}/gallery`)
  await page.getByRole('button', { name: 'WARNING', exact: true }).click()
  const sign = page.getByRole('img', { name: 'More below' })
  await sign.waitFor()
  // The wheel turns at the place of the pointer, so the pointer has to be over the prompt's text
  // first.
  await page.getByText('The log of March 1').hover()
  await page.mouse.wheel(0, 300)
  // Detached means that the sign has left the document. Being invisible wouldn't be enough.
  await sign.waitFor({ state: 'detached' })
  await page.context().close()
})

test.concurrent('a prompt ignores presses while it appears', async () => {
  const page = await openPage()
  await page.goto(`${site.url}/gallery`)
  const open = page.getByRole('button', { name: 'ERROR', exact: true })
  await open.waitFor()
  // The check has to happen inside the page, at the moment when the prompt's button enters the
  // document. A click from the test would come too late, and would wait until the button can be
  // pressed. The observer is therefore in place before the prompt opens.
  await page.evaluate(() => {
    const observer = new MutationObserver(() => {
      const button = document.querySelector('[role=dialog] [role=button]')
      if (!button) return
      // Only the first moment counts. Later changes would find a button that accepts presses, and
      // overwrite the result.
      observer.disconnect()
      const { left, top, width, height } = button.getBoundingClientRect()
      // Finds the element that a press in the middle of the button would hit. Elements that ignore
      // the pointer are skipped.
      const pressed = document.elementFromPoint(left + width / 2, top + height / 2)
      // The title carries the result to the test, because an observer can't return anything.
      document.title = button.contains(pressed) ? 'pressed' : 'ignored'
    })
    observer.observe(document.body, { childList: true, subtree: true })
  })
  await open.click()
  // This click waits until the button accepts presses, so it also shows that the prompt doesn't
  // ignore them forever.
  await page.getByRole('button', { name: 'DISMISS' }).click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  // If the observer hadn't found a button, the title would be neither of the two words, and this
  // would fail as well.
  expect(await page.title()).toBe('ignored')
  await page.context().close()
})

test.concurrent('a rejected duty status shows the reason, even on a low screen', async () => {
  // Used for the window and for the check below, so both have to change together.
  const height = 360
  const page = await openPage(640, height)
  const press = (name: string) => page.getByRole('button', { name }).click()
  await logIn(page, site.url)
  await press('CONTINUE')
  await seeButton(page, 'CHECK MESSAGES')
  await press('Duty status: OFF DUTY')
  // No location is entered before the update, which is why it gets rejected.
  await page.getByRole('radio', { name: 'ON DUTY NOT DRIVING' }).click()
  await press('UPDATE')
  const reason = page.getByText('Location must be between 5 and 60 characters.')
  await reason.waitFor()
  // The reason may exist before it has been scrolled into view, so this tries again until its
  // lower edge is above the bottom of the window. A missing box throws and leads to another
  // attempt too.
  await vi.waitFor(async () => {
    const box = await reason.boundingBox()
    expect(box!.y + box!.height).toBeLessThan(height)
  }, maxWaitMs)
  await page.context().close()
})

test.concurrent('an error in a task shows the crash screen, which can send a report', async () => {
  const page = await openPage()
  // Makes each read of the document's visibility throw, so the error arises within the app's own
  // code. This has to be in place before the app loads. The property on the document itself hides
  // the one that it inherits.
  await page.addInitScript(() => {
    const get = () => {
      throw new Error('broken')
    }
    Object.defineProperty(document, 'visibilityState', { get })
  })
  await page.goto(site.url)
  await page.getByText('An unexpected error has occurred.').waitFor()
  await page.getByRole('button', { name: 'SEND APP DIAGNOSTIC REPORT' }).click()
  // The ID can have any value, so only the start of the text and one further character are
  // required.
  await page.getByText(/^Diagnostic ID: \w+/).waitFor()
  await page.context().close()
})

test.concurrent('a build with a missing setting shows its name on the screen', async () => {
  // An explicit undefined takes the setting away. The sites of the other tests don't mention it
  // and start normally.
  const site = await serve(folder, { FLEET_URL: undefined })
  const page = await openPage()
  await page.goto(site.url)
  await page.getByText('config setting FLEET_URL is missing').waitFor()
  await page.context().close()
  site.close()
})

test.concurrent('each error that a developer triggers is handled in the right place', async () => {
  const page = await openPage()
  // Collects the exceptions that nothing in the page has caught. The listener survives navigation,
  // so the list covers both times that the app is opened.
  const uncaught: string[] = []
  page.on('pageerror', ({ message }) => uncaught.push(message))
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  // Hides the outer function of the same name within this test. It is called twice, because the
  // render exception ends the app and only a new load brings it back.
  const open = async () => {
    await page.goto(site.url)
    // Wait for the first screen, because it closes whatever was opened before.
    await page.getByRole('button', { name: 'LOG IN' }).waitFor()
    await press('Debug')
    await press('TEST EXCEPTIONS')
  }

  await open()
  const notice = page.getByText('A browser has no native code')
  for (const name of ['THROW NATIVE EXCEPTION', 'NATIVE CRASH']) {
    await press(name)
    await notice.waitFor()
    await press('DISMISS')
    // Without this wait, the old notice could pass for the one that the next button should show.
    await notice.waitFor({ state: 'detached' })
  }
  await press('THROW DISPATCH EXCEPTION')
  await press('THROW UNHANDLED EXCEPTION')
  // The exceptions so far don't end the app, but this one does.
  await press('THROW RENDER EXCEPTION')
  const end = page.getByText('An unexpected error has occurred.')
  await end.waitFor()
  await open()
  await press('APP CRASH')
  await end.waitFor()
  // The order is that of the presses. The render exception isn't in the list, because it leads to
  // the crash screen without reaching the page as an uncaught error. The two native buttons only
  // show a notice.
  expect(uncaught).toEqual([
    '[debug] dispatch exception',
    '[debug] unhandled timeout',
    'app crashed from error=Error, message=[debug] app crash',
  ])
  await page.context().close()
})
