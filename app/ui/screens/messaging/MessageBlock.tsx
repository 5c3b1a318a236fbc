/*
 * Draws a range of messages as one memoized unit and records its height under the block's id. The
 * comparison at the end decides whether a changed list concerns this block at all.
 */
import type { ChatMessage as ChatMessageRecord } from 'app/models/chat/Messaging'
import { memo, useLayoutEffect, useRef } from 'react'
import { View } from 'react-native'
import { ChatMessage } from './ChatMessage'
import { type Company, describeMessage, getMessageKey } from './describeMessage'
import { passFocus } from './moveByArrows'
import type { Block } from './nearBlocks'

interface MessageBlockProps extends Block {
  oldestFirst: readonly ChatMessageRecord[]
  company: Company
  /** Of the blocks that have been drawn. */
  heights: Map<number, number>
}

/** Some messages of a long conversation that are drawn, and go, together. */
export const MessageBlock = memo(function MessageBlock({
  id,
  from,
  to,
  oldestFirst,
  company,
  heights,
}: MessageBlockProps) {
  const view = useRef<View>(null)
  // The cleanup runs only on unmounting. It gets the node from a variable, because the ref may no
  // longer point to it by then.
  useLayoutEffect(() => {
    const block = view.current
    return () => passFocus(block)
  }, [])
  return (
    <View ref={view} onLayout={({ nativeEvent }) => heights.set(id, nativeEvent.layout.height)}>
      {oldestFirst.slice(from, to).map((message, offset) => (
        <ChatMessage
          key={getMessageKey(message)}
          {...describeMessage(oldestFirst, from + offset, company)}
        />
      ))}
    </View>
  )
}, looksSame)

/** The first message of a block also depends on the one before. */
function looksSame(a: MessageBlockProps, b: MessageBlockProps) {
  // A block from 20 to 40 compares messages 19 to 39. For the first block the start is held at 0,
  // since slice would count -1 from the end.
  const getMessages = ({ oldestFirst, from, to }: MessageBlockProps) =>
    oldestFirst.slice(Math.max(from - 1, 0), to)
  const messages = getMessages(b)
  return (
    a.company === b.company &&
    a.to - a.from === b.to - b.from &&
    getMessages(a).every((message, position) => message === messages[position])
  )
}
