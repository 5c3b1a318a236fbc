import type { ChatMessage } from 'app/models/messaging/Messaging'
import { useAppSelector } from 'app/ui/hooks/store'
import { useSyncExternalStore } from 'react'
import { type StyleProp, Text, type TextStyle } from 'react-native'
import { getMessageTime } from './describeMessage'
import { getCreatedTimeString } from './getCreatedTimeString'
import { getChatZone } from './selectors'

interface MessageAgeProps {
  message: ChatMessage
  style: StyleProp<TextStyle>
}

/** Shows the message's age. Only this text re-renders, and only if it has changed. */
export function MessageAge({ message, style }: MessageAgeProps) {
  const timezone = useAppSelector(getChatZone)
  const text = useSyncExternalStore(everyHalfMinute, () =>
    getCreatedTimeString(timezone, getMessageTime(message)),
  )
  return (
    text && (
      <Text maxFontSizeMultiplier={1.4} style={style}>
        {text}
      </Text>
    )
  )
}

/**
 * Calls `tick` every 30 seconds. All rows share one timer, because starting one costs more than the
 * rest of a row.
 */
function everyHalfMinute(tick: () => void) {
  if (ticks.size === 0) timer = setInterval(tickAll, 30_000)
  ticks.add(tick)
  return () => {
    ticks.delete(tick)
    if (ticks.size === 0) clearInterval(timer)
  }
}

function tickAll() {
  for (const tick of ticks) tick()
}

const ticks = new Set<() => void>()
let timer: ReturnType<typeof setInterval>
