import { type ReactNode, useEffect, useLayoutEffect, useState } from 'react'
import { Provider, useStore } from 'react-redux'

interface StoreGateProps {
  isOpen: boolean
  children: ReactNode
}

/** While it is closed, changes of the store draw nothing within. Whoever asks gets the latest state. */
export function StoreGate({ isOpen, children }: StoreGateProps) {
  const store = useStore()
  const [gate] = useState(() => createGate(store))
  useLayoutEffect(() => {
    if (!isOpen) return
    gate.notify()
    return store.subscribe(gate.notify)
  }, [isOpen, gate, store])
  // What React has hidden listens again only now, and doesn't look by itself for what it has missed.
  useEffect(() => gate.notify(), [gate])
  return <Provider store={gate.store}>{children}</Provider>
}

function createGate(store: ReturnType<typeof useStore>) {
  const listeners = new Set<() => void>()
  const subscribe = (listener: () => void) => {
    listeners.add(listener)
    return () => {
      listeners.delete(listener)
    }
  }
  const notify = () => {
    for (const listener of listeners) listener()
  }
  return { store: { ...store, subscribe }, notify }
}
