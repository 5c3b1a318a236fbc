import { type ReactNode, useEffect, useLayoutEffect, useState } from 'react'
import { Provider, useStore } from 'react-redux'

interface StoreGateProps {
  isOpen: boolean
  children: ReactNode
}

/**
 * While closed, blocks store updates for its children, so they aren't rendered. Reading the state
 * still returns the latest one.
 */
export function StoreGate({ isOpen, children }: StoreGateProps) {
  const store = useStore()
  const [gate] = useState(() => createGate(store))
  useLayoutEffect(() => {
    if (!isOpen) return
    gate.notify()
    return store.subscribe(gate.notify)
  }, [isOpen, gate, store])
  // Components that React has hidden only subscribe again now, and React doesn't check what they
  // missed.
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
