import { modality } from 'app/platform/modality'
import { MovingView } from 'app/platform/movingView'
import { moveTime } from 'app/platform/movingView/types'
import { ScreenContainer } from 'app/ui/components/ScreenContainer'
import { type PressAction, usePressGuard } from 'app/ui/hooks/usePressGuard'
import { CommonStyles, scaleFactor } from 'app/ui/theme'
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import {
  KeyboardAvoidingView,
  type LayoutChangeEvent,
  type StyleProp,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native'

/** Where a modal comes from and goes to. */
const places = { none: undefined, slide: 'right', slideVertical: 'below', fade: 'faded' } as const

export interface ModalSettings {
  /** A change has no effect on a modal that is shown. */
  animation?: keyof typeof places
  /** Fills the window instead of a centred block. */
  fullScreen?: boolean
  /** Lets the block take all of the area's width up to this one, without room at its sides. */
  maxWidth?: number
  /** Of the area in which the block stands. */
  style?: StyleProp<ViewStyle>
  /** Of the block itself. */
  contentStyle?: StyleProp<ViewStyle>
  /** Called for a tap outside the block and for the Escape key. */
  onRequestClose?: PressAction
  onLayout?: (event: LayoutChangeEvent) => void
  avoidKeyboard?: boolean
  /** What a screen reader calls the modal. */
  'aria-label'?: string
  children?: ReactNode
}

interface ModalViewProps extends ModalSettings {
  /** Turns off once, when the modal is to leave. */
  visible: boolean
  /** It lies on top, so that the focus belongs into it. */
  isActive: boolean
  onModalShow: () => void
  onModalHide: () => void
}

export function ModalView(props: ModalViewProps) {
  const { visible, isActive, fullScreen, style, contentStyle, avoidKeyboard, children } = props
  const [away] = useState(() => places[props.animation ?? 'fade'])
  const requestClose = usePressGuard(props.onRequestClose)
  const window = useWindowDimensions()
  const view = useRef<View>(null)

  const reportShown = useEffectEvent(props.onModalShow)
  const reportHidden = useEffectEvent(props.onModalHide)
  useEffect(() => {
    // A hidden page stops its animations, and the modals behind this one must not wait for it.
    const report = () => (visible ? reportShown() : reportHidden())
    const timer = setTimeout(report, away ? moveTime : 0)
    return () => clearTimeout(timer)
  }, [visible, away])

  const closeLatest = useEffectEvent(requestClose)
  useEffect(() => {
    if (isActive && view.current) return modality.enter(view.current, () => closeLatest())
  }, [isActive])

  const width = props.maxWidth
    ? { width: '100%' as const, maxWidth: props.maxWidth, marginHorizontal: 0 }
    : { width: Math.min(window.width * 0.9 - 40, widestBlock) }
  const area = (
    <MovingView
      entering
      away={away}
      isAway={!visible}
      pointerEvents="box-none"
      onLayout={props.onLayout}
      style={[styles.area, !fullScreen && { margin: window.width * 0.05 }, style]}
    >
      {fullScreen ? (
        <ScreenContainer>
          <View style={[CommonStyles.modalContentBlockFullScreen, contentStyle]}>{children}</View>
        </ScreenContainer>
      ) : (
        <View style={[CommonStyles.modalContentBlock, styles.block, width, contentStyle]}>
          {children}
        </View>
      )}
    </MovingView>
  )
  return (
    <View
      ref={view}
      role="dialog"
      aria-modal
      aria-label={props['aria-label']}
      tabIndex={-1}
      style={styles.window}
    >
      <View
        style={StyleSheet.absoluteFill}
        onStartShouldSetResponder={() => true}
        onResponderRelease={requestClose}
      />
      {avoidKeyboard ? (
        <KeyboardAvoidingView
          behavior="padding"
          pointerEvents="box-none"
          style={[styles.area, style]}
        >
          {area}
        </KeyboardAvoidingView>
      ) : (
        area
      )}
    </View>
  )
}

// Longer lines are hard to read.
const widestBlock = 420 * scaleFactor

const styles = StyleSheet.create({
  window: { ...StyleSheet.absoluteFill, outlineWidth: 0 },
  area: { flex: 1, justifyContent: 'center' },
  block: { alignSelf: 'center', maxHeight: '100%' },
})
