import { useAppSelector } from 'app/ui/hooks/store'
import { RouteContext } from 'app/ui/navigation/RouteContext'
import { use, useEffect, useState } from 'react'

interface CounterProps {
  /** Returns the current text. */
  getText: () => string
  /** How often to check for a new text, in milliseconds. */
  stepMs?: number
}

/** Shows a running counter. Only the counter re-renders, and only if its text has changed. */
export function Counter({ getText, stepMs = 250 }: CounterProps) {
  const isActive = useAppSelector(state => state.app.state === 'active')
  const isCovered = use(RouteContext)?.isCovered ?? false
  const [, setText] = useState('')

  useEffect(() => {
    if (!isActive || isCovered) return
    const timer = setInterval(() => setText(getText()), stepMs)
    return () => clearInterval(timer)
  }, [isActive, isCovered, getText, stepMs])

  return getText()
}
