import type { ChatMessage as ChatMessageRecord } from 'app/models/messaging/Messaging'
import { memo, useLayoutEffect, useRef } from 'react'
import { View } from 'react-native'
import { ChatMessage } from './ChatMessage'
import { type Company, describeMessage, getMessageKey } from './describeMessage'
import { passFocus } from './moveByArrows'

interface MessageRowProps {
  message: ChatMessageRecord
  previous: ChatMessageRecord | undefined
  company: Company
  /** The heights of the messages rendered so far, by message key. */
  heights: Map<string, number>
}

/** Shows a message in a list that only renders those near the reader. */
export const MessageRow = memo(function MessageRow({
  message,
  previous,
  company,
  heights,
}: MessageRowProps) {
  const view = useRef<View>(null)
  useLayoutEffect(() => {
    const row = view.current
    return () => passFocus(row)
  }, [])
  const shown = previous ? [previous, message] : [message]
  return (
    <View
      ref={view}
      onLayout={({ nativeEvent }) => heights.set(getMessageKey(message), nativeEvent.layout.height)}
    >
      <ChatMessage {...describeMessage(shown, shown.length - 1, company)} />
    </View>
  )
})
