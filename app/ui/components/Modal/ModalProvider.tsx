/*
 * Draws the state of one `ModalQueue` that the whole app shares through a context. The queue tells
 * its subscribers about each change, and the head of every rank that may be drawn appears above
 * the app, which is inert as long as any modal is queued. Each head reports back through `shown`
 * and `hidden` once it has entered or left. The queue waits for these reports before it goes on,
 * so without them a rank would be stuck.
 */
import { getLogger } from 'app/core/logging'
import { backKey } from 'app/platform/backKey'
import { MovingView } from 'app/platform/movingView'
import { Colors } from 'app/ui/theme'
import {
  createContext,
  type ReactNode,
  useEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import { StyleSheet, View } from 'react-native'
import { Inert } from './Inert'
import { isCovered, ModalQueue, type Rank, ranks } from './ModalQueue'
import { type ModalSettings, ModalView } from './ModalView'

const logger = getLogger('app.ui.components.Modal')

export const ModalContext = createContext<ModalQueue<ModalSettings> | null>(null)

/** Draws the app and, on top of it, the modals that its screens show with `ModalProxy`. */
export function ModalProvider({ children }: { children?: ReactNode }) {
  const [queue] = useState(() => new ModalQueue<ModalSettings>())
  // Reads a single boolean, so the provider doesn't render again when the queue changes in other
  // ways. The name hides the imported `isCovered` in this function.
  const isCovered = useSyncExternalStore(queue.subscribe, () => queue.getState().visible)
  return (
    <ModalContext value={queue}>
      <View style={styles.fill}>
        <Inert isInert={isCovered} style={styles.fill}>
          {children}
        </Inert>
        {isCovered && <ModalLayers queue={queue} />}
      </View>
    </ModalContext>
  )
}

function ModalLayers({ queue }: { queue: ModalQueue<ModalSettings> }) {
  const { queues, showBackdrop, hiding } = useSyncExternalStore(queue.subscribe, queue.getState)
  // A modal only closes with its own controls, so the back key does nothing.
  useEffect(() => backKey.hold(), [])

  const drawHead = (rank: Rank) => {
    const { modals, isDrawn, showingModalId, hidingModalId } = queues[rank]
    if (!isDrawn) return null
    // A rank is only drawn while it has a modal, so there is a first one here.
    const { id, inputs } = modals[0]
    const visible = hidingModalId === null
    // A modal of a higher rank takes over the input as soon as it is queued, even before it is
    // drawn.
    const isActive = visible && !isCovered(queues, rank)
    // A question makes the prompt and the busy block transparent instead of removing them, so they
    // keep their state.
    const isHidden = rank !== 'screen' && rank !== 'question' && queues.question.isDrawn
    return (
      <Inert
        key={id}
        isInert={!isActive}
        style={[StyleSheet.absoluteFill, isHidden && styles.hidden]}
      >
        <ModalView
          {...inputs}
          visible={visible}
          isActive={isActive}
          onModalShow={() => queue.shown(rank)}
          onModalHide={() => queue.hidden(rank)}
        />
        {/* While a modal appears, catches presses that were meant for what is now covered. */}
        {showingModalId !== id && (
          <View style={StyleSheet.absoluteFill} onStartShouldSetResponder={() => true} />
        )}
      </Inert>
    )
  }
  // The backdrop lies above the `screen` modal and below the other ranks, which are drawn in
  // ascending order.
  const [screen, ...blocks] = ranks
  return (
    // Catches touches that no modal handles.
    <View style={StyleSheet.absoluteFill} onStartShouldSetResponder={() => true}>
      {drawHead(screen)}
      {showBackdrop && <Backdrop isLeaving={hiding} />}
      {blocks.map(drawHead)}
    </View>
  )
}

function Backdrop({ isLeaving }: { isLeaving: boolean }) {
  // Tells a new backdrop from one that returns, as when a prompt is added while the last one
  // leaves. It is updated after logging, so the log sees the previous value.
  const hasLeft = useRef(false)
  useEffect(() => {
    if (isLeaving) logger.trace('hiding backdrop')
    else if (hasLeft.current) logger.trace('hiding interrupted, re-showing backdrop')
    else logger.trace('showing new backdrop')
    hasLeft.current = isLeaving
  }, [isLeaving])
  return <MovingView entering away="faded" isAway={isLeaving} style={styles.backdrop} />
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  hidden: { opacity: 0 },
  backdrop: { ...StyleSheet.absoluteFill, backgroundColor: Colors.modalSemiTransBGColor },
})
