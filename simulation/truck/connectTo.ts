/*
 * Joins the app's listener to the handlers that the simulator returns. Each step waits in a
 * microtask, so no callback runs inside the call that caused it, and the steps keep their order.
 */
import type { WebSockets } from 'app/platform/webSocket/types'
import type { Simulator } from './Simulator'

/** Opens connections to a simulator in the same process, instead of over the network. */
export const connectTo = (simulator: Simulator): WebSockets => ({
  open(_url, protocol, listener) {
    let isOpen = true
    const later = (action: () => void) =>
      queueMicrotask(() => {
        if (isOpen) action()
      })
    const close = () =>
      later(() => {
        // Cleared before the callbacks, so steps that are still queued, even a second close, do
        // nothing.
        isOpen = false
        end.onClose()
        listener.onClose()
      })
    const end = simulator.accept(protocol, {
      send: text => later(() => listener.onMessage(text)),
      close,
    })
    later(listener.onOpen)
    return { send: text => later(() => end.onMessage(text)), close }
  },
})
