// Globals of Node that tests and the platform files for Node use. The app itself must not use them.
import { host } from '../host'
import { Buffer } from './buffer'

const passedOn = ['APP_DATA_FOLDER', 'TZ', 'DAYS', 'DRIVES', 'SEED', 'HOME']
const given = passedOn
  .map(name => [name, host.env(name)])
  .filter(([, value]) => value !== undefined)
const exitListeners: (() => void)[] = []

Object.assign(globalThis, {
  process: {
    // Without NO_COLOR, the differences that tests find would be printed in color.
    env: { ...Object.fromEntries(given), NO_COLOR: '1' },
    argv: ['phone', ...host.arguments()],
    pid: host.pid(),
    ppid: 1,
    platform: 'linux',
    cwd: host.cwd,
    on: (event: string, listener: () => void) => event === 'exit' && exitListeners.push(listener),
    once() {},
    off() {},
    kill: (pid: number) => host.stat(`/proc/${pid}`) !== null,
    stderr: { write: (text: string) => host.print(text) },
    exit(code = 0) {
      for (const listener of exitListeners.splice(0)) listener()
      host.exit(code)
    },
  },
  Buffer,
  // On a phone, this is only a microtask, but tests use it to let other code run first.
  setImmediate: (run: (...args: unknown[]) => void, ...args: unknown[]) =>
    host.setTimer(() => run(...args), undefined, false),
  clearImmediate: host.clearTimer,
})
