import type { ChatMessage as ChatMessageRecord } from 'app/models/messaging/Messaging'
import { useDimensions } from 'app/ui/hooks/dimensions'
import { scaleFactor } from 'app/ui/theme'
import {
  type ReactNode,
  startTransition,
  useDeferredValue,
  useLayoutEffect,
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
import { findNear } from './findNear'
import { MessageRow } from './MessageRow'
import { moveByArrows } from './moveByArrows'
import { useSteadyReading } from './useSteadyReading'

interface MessageListProps {
  oldestFirst: readonly ChatMessageRecord[]
  company: Company
  /** Shown above the oldest message. */
  header: ReactNode
  footer: ReactNode
}

/**
 * Renders only the messages near the visible ones, and leaves space for the others. Positions are
 * measured from the end. That way, messages further up can grow or be added without moving what the
 * driver is reading.
 */
export function MessageList({ oldestFirst, company, header, footer }: MessageListProps) {
  const scroller = useRef<ScrollView>(null)
  const { height } = useDimensions()
  const [heights] = useState(() => new Map<string, number>())

  // The distance from the end, in steps. Between them, scrolling doesn't re-render anything.
  const [place, setPlace] = useState(0)
  const margin = useDeferredValue(2 * height, height / 2)
  const { from, to, below, reach } = findNear(
    oldestFirst,
    message => heights.get(getMessageKey(message)) ?? estimatedHeight,
    [place - margin, place + height + margin],
  )
  // The height of the whole list. Rarely updated, because browsers lose the reading position each
  // time.
  const [whole, setWhole] = useState(0)
  const expected = (reach / (oldestFirst.length - from)) * oldestFirst.length
  if (expected > whole || expected < whole / 3) setWhole(Math.ceil(1.5 * expected))

  const isAtEnd = useRef(true)
  const follow = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const distance = getDistanceFromEnd(nativeEvent)
    isAtEnd.current = distance < estimatedHeight / 4
    startTransition(() => setPlace(Math.round((2 * distance) / height) * (height / 2)))
  }
  const stayAtEnd = () => isAtEnd.current && goToEnd(scroller.current)

  // After sending a message, the driver wants to see it, even when reading further up.
  const newest = oldestFirst.at(-1)
  const written = newest?.sendStatus === 'unsent' ? getMessageKey(newest) : null
  useLayoutEffect(() => {
    if (!written) return
    isAtEnd.current = true
    setPlace(0)
    goToEnd(scroller.current)
  }, [written])

  useSteadyReading(scroller)

  return (
    <ScrollView
      ref={scroller}
      {...(isBrowser
        ? moveByArrows
        : { ...onPhone, onLayout: stayAtEnd, onContentSizeChange: stayAtEnd })}
      role="region"
      aria-label="Messages"
      tabIndex={0}
      onScroll={follow}
      scrollEventThrottle={16}
      style={styles.list}
      contentContainerStyle={[styles.content, isBrowser && from > 0 && { minHeight: whole }]}
    >
      <View style={!isBrowser && { minHeight: from * estimatedHeight }}>
        {from === 0 && header}
      </View>
      {oldestFirst.slice(from, to).map((message, offset) => (
        <MessageRow
          key={getMessageKey(message)}
          message={message}
          previous={oldestFirst[from + offset - 1]}
          company={company}
          heights={heights}
        />
      ))}
      <View style={[styles.gap, { height: below }]} />
      {footer}
    </ScrollView>
  )
}

const isBrowser = Platform.OS === 'web'
const estimatedHeight = 100 * scaleFactor

const onPhone = {
  keyboardShouldPersistTaps: 'handled',
  keyboardDismissMode: 'interactive',
  maintainVisibleContentPosition: { minIndexForVisible: 1 },
} as const

function goToEnd(list: ScrollView | null) {
  if (isBrowser) list?.scrollTo({ y: 0, animated: false })
  else list?.scrollToEnd({ animated: false })
}

/** Returns the distance from the list's end. Browsers measure from there in this reversed list. */
const getDistanceFromEnd = ({
  contentOffset,
  contentSize,
  layoutMeasurement,
}: NativeScrollEvent) =>
  isBrowser ? -contentOffset.y : contentSize.height - layoutMeasurement.height - contentOffset.y

const styles = StyleSheet.create({
  list: { flex: 1, ...(isBrowser && { flexDirection: 'column-reverse' }) },
  content: { flexGrow: 1, justifyContent: 'flex-end' },
  // Browsers must not use the gap to keep the reading position.
  gap: { overflowAnchor: 'none' } as ViewStyle,
})
