import type { Timers } from './types'

const { setTimeout, clearTimeout } = globalThis

/**
 * Browsers limit the timers of a hidden page to one call per second, but not those of a worker.
 * While the page is visible, the many short timers of its screens aren't worth a message to the
 * worker.
 */
export const timers = {
  setTimeout: (callback, delay = 0, ...args) =>
    delay < 1000 && !document.hidden
      ? setTimeout(callback, delay, ...args)
      : start('setTimeout', callback, delay, args),
  clearTimeout: stop,
  setInterval: (callback, delay, ...args) => start('setInterval', callback, delay, args),
  clearInterval: stop,
} satisfies Timers

const source = `
  const running = new Map()
  onmessage = ({ data: { id, kind, delay } }) => {
    clearTimeout(running.get(id))
    running.delete(id)
    if (kind) running.set(id, self[kind](() => {
      if (kind === 'setTimeout') running.delete(id)
      postMessage(id)
    }, delay))
  }`

// These IDs are negative, so that they differ from those of the page's own timers.
let lastId = 0
const callbacks = new Map<unknown, () => void>()
let worker: Worker | undefined

function start(
  kind: 'setTimeout' | 'setInterval',
  callback: (...args: unknown[]) => void,
  delay: number | undefined,
  args: unknown[],
) {
  const id = --lastId
  callbacks.set(id, () => {
    if (kind === 'setTimeout') callbacks.delete(id)
    callback(...args)
  })
  openWorker().postMessage({ kind, id, delay })
  return id
}

function stop(id: unknown) {
  if (callbacks.delete(id)) openWorker().postMessage({ id })
  else clearTimeout(id as number)
}

function openWorker() {
  if (!worker) {
    worker = new Worker(URL.createObjectURL(new Blob([source])))
    worker.onmessage = ({ data: id }) => callbacks.get(id)?.()
  }
  return worker
}
