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

/** Builds the application for the browser with these settings instead of those of `.env`. */
export async function buildWebApp(folder: string, settings: Record<string, string> = {}) {
  const env = Object.assign(
    {},
    process.env,
    { CI: '1', EXPO_OFFLINE: '1', NODE_ENV: 'production' },
    settings,
  )
  const args = ['node_modules/expo/bin/cli', 'export', '--platform', 'web', '--output-dir', folder]
  await promisify(execFile)(process.execPath, args, { env })
}

export async function serve(folder: string) {
  const server = createServer(async (request, response) => {
    const path = new URL(request.url ?? '/', 'http://localhost').pathname
    const file = join(folder, extname(path) ? path : 'index.html')
    const body = await readFile(file).catch(() => null)
    response.writeHead(body ? 200 : 404, { 'Content-Type': types[extname(file)] ?? '' })
    response.end(body)
  })
  await new Promise<void>(resolve => server.listen(0, 'localhost', resolve))
  const url = `http://localhost:${(server.address() as AddressInfo).port}`
  return { url, close: () => server.close() }
}
