import type { ChatMessage as ChatMessageRecord } from 'app/models/chat/Messaging'
import { useDimensions } from 'app/ui/hooks/dimensions'
import { scaleFactor } from 'app/ui/theme'
import {
  type ReactNode,
  startTransition,
  useDeferredValue,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  Platform,
  ScrollView,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { type Company, getMessageKey } from './describeMessage'
import { MessageBlock } from './MessageBlock'
import { moveByArrows } from './moveByArrows'
import { divideMessages, findNearBlocks } from './nearBlocks'
import { useSteadyReading } from './useSteadyReading'

interface MessageListProps {
  oldestFirst: readonly ChatMessageRecord[]
  company: Company
  /** Above the oldest message. */
  header: ReactNode
  footer: ReactNode
}

/**
 * Draws only the messages near those in sight; the others leave room. It is measured from its end, so
 * that nothing that becomes higher or comes further up moves what is being read.
 */
export function MessageList({ oldestFirst, company, header, footer }: MessageListProps) {
  const scroller = useRef<ScrollView>(null)
  const { height } = useDimensions()
  const [heights] = useState(() => new Map<number, number>())
  const blocks = useMemo(() => divideMessages(oldestFirst), [oldestFirst])

  // The distance from the end, in steps: between them a moving finger draws nothing.
  const [place, setPlace] = useState(0)
  const margin = useDeferredValue(2 * height, height / 2)
  const { near, above, below } = findNearBlocks(
    blocks,
    ({ id, from, to }) => heights.get(id) ?? (to - from) * estimatedHeight,
    [place - margin, place + height + margin],
  )
  // In big steps, since a new height of the whole makes browsers lose sight of what is being read.
  const roomStep = 10 * height
  const room = above && Math.ceil((above + place + margin) / roomStep) * roomStep
  const isAtEnd = useRef(true)
  const follow = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const distance = getDistanceFromEnd(nativeEvent)
    isAtEnd.current = distance < estimatedHeight / 4
    const step = height / 2
    startTransition(() => setPlace(Math.round(distance / step) * step))
  }
  const stayAtEnd = () => {
    if (isAtEnd.current) scroller.current?.scrollToEnd({ animated: false })
  }

  // Whoever sends a message wants to see it, wherever they were reading.
  const newest = oldestFirst.at(-1)
  const written = newest?.sendStatus === 'unsent' ? getMessageKey(newest) : null
  useLayoutEffect(() => {
    if (!written) return
    setPlace(0)
    scroller.current?.scrollToEnd({ animated: false })
  }, [written])

  useSteadyReading(scroller)

  return (
    <ScrollView
      ref={scroller}
      {...(Platform.OS === 'web'
        ? moveByArrows
        : { ...onPhone, onLayout: stayAtEnd, onContentSizeChange: stayAtEnd })}
      role="region"
      aria-label="Messages"
      tabIndex={0}
      onScroll={follow}
      scrollEventThrottle={16}
      style={styles.list}
      contentContainerStyle={[styles.content, { minHeight: room }]}
    >
      <View>{above === 0 && header}</View>
      {near.map(block => (
        <MessageBlock
          key={block.id}
          {...block}
          oldestFirst={oldestFirst}
          company={company}
          heights={heights}
        />
      ))}
      <View style={[styles.gap, { height: below }]} />
      {footer}
    </ScrollView>
  )
}

const estimatedHeight = 100 * scaleFactor

const onPhone = {
  keyboardShouldPersistTaps: 'handled',
  keyboardDismissMode: 'interactive',
  maintainVisibleContentPosition: { minIndexForVisible: 1 },
} as const

/** A browser counts from the end, because of the list's direction there. */
const getDistanceFromEnd = ({
  contentOffset,
  contentSize,
  layoutMeasurement,
}: NativeScrollEvent) =>
  Platform.OS === 'web'
    ? -contentOffset.y
    : contentSize.height - layoutMeasurement.height - contentOffset.y

const styles = StyleSheet.create({
  list: { flex: 1, ...(Platform.OS === 'web' && { flexDirection: 'column-reverse' }) },
  content: { flexGrow: 1, justifyContent: 'flex-end' },
  // A browser must not take it for what is being read.
  gap: { overflowAnchor: 'none' } as ViewStyle,
})
