import type { ChatMessage } from 'app/models/chat/Messaging'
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

/** How long ago the message was written. Only itself is drawn again, and only when it reads differently. */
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

function everyHalfMinute(tick: () => void) {
  const timer = setInterval(tick, 30_000)
  return () => clearInterval(timer)
}
