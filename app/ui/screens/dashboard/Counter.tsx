import { useAppSelector } from 'app/ui/hooks/store'
import { useEffect, useState } from 'react'

interface CounterProps {
  /** The text at a time in milliseconds. */
  getText: (now: number) => string
}

/** A text that goes on counting. Only itself is drawn again, and only when it reads differently. */
export function Counter({ getText }: CounterProps) {
  const isShown = useAppSelector(state => state.app.state === 'active')
  const [, setText] = useState('')

  useEffect(() => {
    if (!isShown) return
    const timer = setInterval(() => setText(getText(Date.now())), 250)
    return () => clearInterval(timer)
  }, [isShown, getText])

  return getText(Date.now())
}
