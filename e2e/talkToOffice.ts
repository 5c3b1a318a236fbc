/*
 * Plays a shared channel through two browser pages, while the dispatcher's part is done by calling
 * the server object directly. It first checks unread badges, typing notices and read receipts with
 * both pages open. Then it closes the co-driver's page and runs each entry of `cuts` on the
 * driver's page, comparing what the page shows with what the server holds. Every round leaves the
 * page online with the channel open, which the next round needs.
 */
import { createDeferred } from 'app/core/async/Deferred'
import type { Page, Route } from 'playwright-core'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { expect, vi } from 'vitest'
import { findStore } from './appStore'
import { drive, logIn } from './steps'

interface Surroundings {
  url: string
  office: BackendServer
  /** The address of the office. */
  officeUrl: string
  openPage: () => Promise<Page>
}

/** A driver, a co-driver and a dispatcher share a channel. At the end, the connection is cut. */
export async function talkToOffice({ url, office, officeUrl, openPage }: Surroundings) {
  const channel = office.db.channels.find(({ name }) => name === 'Prairie Lantern Drivers')!.id
  const dispatcher = office.office
  await dispatcher.setDispatcher({ is_quiet: true })
  // Each page needs a browser context of its own, because the co-driver's is closed halfway and
  // `setOffline` affects a whole context.
  const [page, coDriverPage] = await Promise.all([openPage(), openPage()])
  await Promise.all([logIn(page, url), logIn(coDriverPage, url, 'codriver@korvanta.example')])
  const [driver, coDriver] = [drive(page), drive(coDriverPage)]
  await driver.press('CONTINUE')
  await driver.press(/^Messages/)
  await readBack(page)
  await coDriver.press('MENU')
  await coDriver.press('Messaging')

  const badge = coDriverPage.getByRole('button', { name: 'Notification MENU' })
  expect(await badge.count()).toBe(0)
  await dispatcher.writeMessage({ channel, text: 'Gate 2 is closed' })
  await badge.waitFor()
  for (const { press } of [driver, coDriver]) await press(/Gate 2 is closed/)

  const field = findField(coDriverPage)
  await field.fill('Going round')
  // The text is only filled in so far. The notice has to be seen before Enter sends the message.
  await page.getByRole('status', { name: 'Marcus Oyelaran is typing' }).waitFor()
  await field.press('Enter')
  await findMessage(page, 'Going round').waitFor()
  await findMessage(coDriverPage, /^Going round.*Seen by Dana \w+$/).waitFor()
  await dispatcher.readMessages({ channel })
  await findMessage(coDriverPage, /^Going round.*Seen by Ruth Calloway, Dana \w+$/).waitFor()
  await dispatcher.setTyping({ channel })
  await page.getByRole('status', { name: 'Ruth Calloway is typing' }).waitFor()
  await coDriver.press('BACK')
  // `count` doesn't wait, so wait for the list of channels first. Otherwise the badge could be
  // counted on the previous screen.
  await coDriverPage.getByRole('heading', { name: 'MESSAGES' }).waitFor()
  expect(await badge.count()).toBe(0)
  await coDriverPage.context().close()

  const getTexts = () => office.chat.getMessages(channel).map(({ text }) => text)
  for (const { texts, hasArrived, isKilled } of cuts) {
    const before = getTexts()
    await cutWhileSending(page, texts, hasArrived)
    for (const text of texts) expect(await findSent(page, text).count()).toBe(0)
    // Only the first message can have reached the server, even though both were entered: the
    // second waits for the first. In the round with "At dock 4", the server has that text but not
    // "Unloaded", and the page shows neither as sent.
    expect(getTexts()).toEqual(hasArrived ? [...before, texts[0]] : before)

    if (isKilled) await restartOffline(page, officeUrl)
    await page.context().setOffline(false)
    if (isKilled) {
      // After the restart, the channel has to be opened again. Its entry in the list is found by
      // the latest text.
      await driver.press(/^Messages/)
      await driver.press(texts[1])
    }
    for (const text of texts) await findSent(page, text).waitFor()
    const [first, second] = await Promise.all(texts.map(text => findSent(page, text).boundingBox()))
    expect(first!.y).toBeLessThan(second!.y)
    // The comparison is exact, so a first message that had already arrived must not appear twice
    // after it is sent again.
    expect(getTexts()).toEqual([...before, ...texts])
  }
  await page.context().close()
}

/** Scrolls back with the keyboard and loads earlier messages. The visible text must not move. */
async function readBack(page: Page) {
  const { press } = drive(page)
  await press(/Pick up at 07:00/)
  const messages = page.getByRole('region', { name: 'Messages' })
  const earlier = page.getByRole('button', { name: 'LOAD EARLIER MESSAGES' })
  await messages.focus()
  // Rows that are added above can push the button out of view again until the list stops moving.
  const isAtRest = () =>
    earlier.hover({ timeout: 1000 }).then(
      () => true,
      () => false,
    )
  // `hover` waits until the button stops moving, and a failure within a second leads to another
  // key press. The keys scroll the list only because it was focused before.
  while (!(await earlier.isVisible()) || !(await isAtRest())) await page.keyboard.press('PageUp')
  const rows = messages.getByRole('article')
  const text = (await rows.first().textContent())!
  // Find the row by its text, since `rows.first()` is a different row once earlier messages are
  // loaded.
  const oldest = rows.filter({ hasText: text })
  const { y } = (await oldest.boundingBox())!
  await earlier.click()
  await vi.waitFor(async () => expect(await rows.first().textContent()).not.toBe(text), 15_000)
  expect((await oldest.boundingBox())!.y).toBeCloseTo(y, 0)
  await press('BACK')
}

/** Whether the first of two messages arrives, and whether the app is killed. */
const cuts = [
  { texts: ['At the gate', 'Empty'], hasArrived: false, isKilled: false },
  { texts: ['At dock 4', 'Unloaded'], hasArrived: true, isKilled: false },
  { texts: ['Doors sealed', 'Leaving'], hasArrived: true, isKilled: true },
] as const

/** Sends both messages, and cuts the connection while the first one is on its way. */
async function cutWhileSending(page: Page, texts: readonly string[], hasArrived: boolean) {
  const address = '**/v1/chat/send'
  const sending = createDeferred<Route>()
  // The handler only hands over the route, so the request stays pending until it is aborted below.
  await page.route(address, sending.resolve)
  for (const text of texts) {
    await findField(page).fill(text)
    await findField(page).press('Enter')
    await findMessage(page, text).waitFor()
  }
  const route = await sending.promise
  await page.context().setOffline(true)
  // This request is made outside the page, so it reaches the server although the page is offline.
  // The page never gets the answer, because its own request is aborted next.
  if (hasArrived) await route.fetch()
  await route.abort()
  // Without this, sending again after reconnecting would be intercepted too.
  await page.unroute(address)
  await page.getByText('You are not connected').waitFor()
}

/** Kills the app and starts it offline. Both messages are still waiting then. */
async function restartOffline(page: Page, officeUrl: string) {
  const requests = `${officeUrl}/**`
  // Blocks the office while the page is briefly online for the reload. Otherwise, the waiting
  // messages could be sent before the connection is cut again.
  await page.route(requests, route => route.abort())
  // The page itself can only load while online.
  await page.context().setOffline(false)
  await page.reload()
  const store = await findStore(page)
  await page.context().setOffline(true)
  // Proves that both messages survived the reload. The block is lifted only after this, when the
  // page is already offline.
  await page.waitForFunction(
    ({ getState }) => getState().messages.unsentMessages.length === 2,
    store,
  )
  await page.unroute(requests)
}

const findField = (page: Page) => page.getByRole('textbox', { name: 'Write a message' })

const findMessage = (page: Page, text: string | RegExp) =>
  page.getByRole('article').filter({ hasText: text })

/**
 * The text becomes part of a pattern, so it must not contain characters that are special in
 * regular expressions.
 */
const findSent = (page: Page, text: string) => findMessage(page, new RegExp(`^${text}.*Sent$`))
