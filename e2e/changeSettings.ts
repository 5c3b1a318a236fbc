import type { Page } from 'playwright-core'

/** Lets the page run as if built with these settings; `undefined` leaves one out. */
export const changeSettings = (page: Page, settings: Record<string, string | undefined>) =>
  page.route('**/index-*.js', async route => {
    const response = await route.fetch()
    let body = await response.text()
    for (const [name, value] of Object.entries(settings)) {
      const setting = value === undefined ? '' : `\\"${name}\\":\\"${value}\\",`
      body = body.replace(new RegExp(String.raw`\\"${name}\\":\\".*?\\",`), () => setting)
    }
    await route.fulfill({ response, body })
  })
