import { useAppSelector } from 'app/ui/hooks/store'
import { RouteContext } from 'app/ui/navigation/RouteContext'
import { use, useEffect, useState } from 'react'

interface CounterProps {
  /** The text as it reads now. */
  getText: () => string
  /** How often it may read differently, in milliseconds. */
  stepMs?: number
}

/** A text that goes on counting. Only itself is drawn again, and only when it reads differently. */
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
