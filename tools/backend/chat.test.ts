import { files } from 'app/platform/files'
import { createHttpBackend } from 'app/services/backend/createHttpBackend'
import type { ChatOperations, News } from 'app/services/chat/backend/protocol'
import { BackendServer } from 'simulation/backend/BackendServer'
import { fetchFrom } from 'simulation/backend/fetchFrom'
import { demoDriver } from 'simulation/backend/seed'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { listen } from './listen'

type Fetch = (path: string, init: RequestInit) => Promise<Response>
type Name = keyof ChatOperations

const apiUrl = 'http://backend.invalid'
const coDriver = 'codriver@korvanta.example'
const newFolder = () => `${files.temporary}/${crypto.randomUUID()}`

const forms: Record<string, () => Promise<[BackendServer, Fetch, () => Promise<void>]>> = {
  'inside the application': async () => {
    const server = new BackendServer(newFolder())
    await server.initialize()
    return [server, (path, init) => fetchFrom(server, path, init), async () => {}]
  },
  'over HTTP': async () => {
    const { backend, url, close } = await listen({ folder: newFolder() })
    return [backend, (path, init) => fetch(url + path, init), close]
  },
}

describe.each(Object.entries(forms))('the chat server %s', (_name, start) => {
  let server: BackendServer
  let send: Fetch
  let close: () => Promise<void>

  beforeEach(async () => {
    ;[server, send, close] = await start()
    await server.office.setDispatcher({ is_quiet: true })
  })
  afterEach(() => close())

  /** A phone whose driver is logged in. */
  async function logIn(email = demoDriver.email) {
    const backend = createHttpBackend({
      apiUrl,
      operationsPerSecond: Infinity,
      fetch: (url, init = {}) => send(String(url).slice(apiUrl.length), init),
    })
    const install = await backend.createAppInstall('com.example', 'Phone')
    const { id, accessToken } = await backend.login(install, email, demoDriver.password)
    const token = await backend.renewTwilioAccessToken(accessToken, { services: ['chat'] })

    const post = (name: string, input: object, signal?: AbortSignal) =>
      send(`/v1/chat/${name}`, {
        method: 'POST',
        headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
        body: JSON.stringify(input),
        signal,
      })
    const ask = async <N extends Name>(name: N, input: ChatOperations[N][0]) => {
      const answer = await post(name, input)
      const body = await readJson(answer)
      if (answer.status !== 200) throw new Error(`${answer.status}: ${JSON.stringify(body)}`)
      return body as ChatOperations[N][1]
    }
    let cursor: string | null = null
    /** The events since the last call; waits until there are some. */
    const listenOn = async () => {
      const news: News = await ask('news', { cursor })
      cursor = news.cursor
      return news.events
    }
    return { id, token, post, ask, listenOn, dispatcher: await findDispatcher(email) }
  }

  const findDispatcher = async (driver_email: string) => {
    const { id } = server.db.drivers.find(driver => driver.email === driver_email)!
    return server.db.channels.find(row => row.unique_name === `dispatcher-${id}`)!.id
  }

  test('each phone of a driver hears what happens in his channels', async () => {
    const [phone, tablet] = [await logIn(), await logIn()]
    const joined = await phone.listenOn()
    expect(joined[0]).toMatchObject({ event: 'channelJoined', value: { sid: phone.dispatcher } })
    await tablet.listenOn()
    const heard = Promise.all([phone.listenOn(), tablet.listenOn()])
    await server.office.writeMessage({ driver_email: demoDriver.email, text: 'Dock 4 is open' })
    for (const [event] of await heard)
      expect(event).toMatchObject({ event: 'messageAdded', value: { body: 'Dock 4 is open' } })
  })
})

async function readJson({ body }: Response) {
  return JSON.parse(await new Response(body).text())
}
