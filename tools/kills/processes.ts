/*
 * Runs the writer in a child process and turns each line of JSON that it prints into a report.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createInterface } from 'node:readline'
import type { StartWriter } from './writeForever'

export function processWriter(folder: string): StartWriter {
  return async report => {
    const child = spawn(process.execPath, ['tools/run.mjs', 'tools/kills/nodeWriter.ts'], {
      env: { ...process.env, APP_DATA_FOLDER: folder },
      stdio: ['ignore', 'pipe', 'inherit'],
    })
    createInterface(child.stdout).on('line', line => report(JSON.parse(line)))
    return async () => {
      child.kill('SIGKILL')
      // `close` comes once the process has ended and its output is closed.
      await once(child, 'close')
    }
  }
}
