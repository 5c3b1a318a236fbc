import type { Timers } from './types'

/** Browsers slow down the timers of a hidden page to one call a second, but not a worker's. */
export const timers = {
  setTimeout: (callback, delay, ...args) => start('setTimeout', callback, delay, args),
  clearTimeout: stop,
  setInterval: (callback, delay, ...args) => start('setInterval', callback, delay, args),
  clearInterval: stop,
} satisfies Timers

const source = `
  const running = new Map()
  onmessage = ({ data: { id, kind, delay } }) => {
    clearTimeout(running.get(id))
    running.delete(id)
    if (kind) running.set(id, self[kind](() => postMessage(id), delay))
  }`

const callbacks = new Map<unknown, () => void>()
let lastId = 0
let worker: Worker | undefined

function start(
  kind: 'setTimeout' | 'setInterval',
  callback: (...args: unknown[]) => void,
  delay: number | undefined,
  args: unknown[],
) {
  const id = ++lastId
  callbacks.set(id, () => {
    if (kind === 'setTimeout') stop(id)
    callback(...args)
  })
  openWorker().postMessage({ kind, id, delay })
  return id
}

function stop(id: unknown) {
  if (callbacks.delete(id)) openWorker().postMessage({ id })
}

function openWorker() {
  if (!worker) {
    worker = new Worker(URL.createObjectURL(new Blob([source])))
    worker.onmessage = ({ data: id }) => callbacks.get(id)?.()
  }
  return worker
}
