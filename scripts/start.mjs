// Starts the app for the browser. Prints the address once the app is built, so that it opens
// immediately.
import './deps.mjs'
import { connect } from 'node:net'
import { setTimeout as sleep } from 'node:timers/promises'

const answers = port =>
  new Promise(resolve => {
    const socket = connect(port, 'localhost', () => {
      socket.destroy()
      resolve(true)
    }).on('error', () => resolve(false))
  })

let port = 8080
while (await answers(port)) console.log(`Port ${port} is taken, trying ${++port}.`)

// Expo's own `fetch` sends even requests to localhost through a proxy.
const { fetch } = globalThis
// Expo records its start before it reads `.env`.
process.env.EXPO_NO_TELEMETRY = '1'
process.argv.push('start', '--port', String(port))
await import('../node_modules/expo/bin/cli')
while (!(await answers(port))) await sleep(100)

console.log('Building the application. The first time this takes about half a minute.')
const address = `http://localhost:${port}`
const page = await (await fetch(address)).text()
const script = /<script src="([^"]+)/.exec(page)[1]
const bundle = await fetch(address + script)
await bundle.text()
// If the build has failed, the terminal already shows the error.
if (bundle.ok) console.log(`\nKorvanta runs at ${address}\n`)
