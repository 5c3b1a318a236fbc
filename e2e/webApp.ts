import { execFile } from 'node:child_process'
import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join } from 'node:path'
import { promisify } from 'node:util'

const types: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
}

type Settings = Readonly<Record<string, string | undefined>>

/** The settings of the build for drivers, without the tools for developers. */
export const driverBuild = { APPDEBUG: 'no', USE_MOCK_BACKEND: 'no' }

export async function buildWebApp(
  folder: string,
  settings: Settings = {},
  options: readonly string[] = [],
) {
  const surroundings = { CI: '1', EXPO_OFFLINE: '1', NODE_ENV: 'production' as const }
  const env = { ...process.env, ...surroundings, ...settings }
  const args = ['node_modules/expo/bin/cli', 'export', '--platform', 'web', '--output-dir', folder]
  await promisify(execFile)(process.execPath, [...args, ...options], { env })
}

/** Serves the app as if it had been built with these settings. `undefined` removes a setting. */
export async function serve(folder: string, settings: Settings = {}) {
  const server = createServer(async (request, response) => {
    const path = new URL(request.url ?? '/', 'http://localhost').pathname
    const file = join(folder, extname(path) ? path : 'index.html')
    const body = await readFile(file).catch(() => null)
    response.writeHead(body ? 200 : 404, { 'Content-Type': types[extname(file)] ?? '' })
    response.end(body && extname(file) === '.js' ? change(body.toString(), settings) : body)
  })
  await new Promise<void>(resolve => server.listen(0, 'localhost', resolve))
  const url = `http://localhost:${(server.address() as AddressInfo).port}`
  return { url, close: () => server.close() }
}

/** Changes the settings in the script, which contains them as JSON within a text. */
function change(script: string, settings: Settings) {
  return Object.entries(settings).reduce((changed, [name, value]) => {
    const setting = value === undefined ? '' : `\\"${name}\\":\\"${value}\\",`
    return changed.replace(new RegExp(String.raw`\\"${name}\\":\\"[^"]*",`), () => setting)
  }, script)
}
