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

/** Where a modal comes from, and where it goes when it closes. */
const places = { none: undefined, slide: 'right', slideVertical: 'below', fade: 'faded' } as const

export interface ModalSettings {
  /** Changing it has no effect on a modal that is already shown. */
  animation?: keyof typeof places
  /** Fills the window, instead of showing a block in its center. */
  fullScreen?: boolean
  /** Lets the block fill the area's width up to this value, without a margin at the sides. */
  maxWidth?: number
  /** Style of the area that contains the block. */
  style?: StyleProp<ViewStyle>
  /** Style of the block itself. */
  contentStyle?: StyleProp<ViewStyle>
  /** Called when the driver taps outside the block or presses Escape. */
  onRequestClose?: PressAction
  onLayout?: (event: LayoutChangeEvent) => void
  avoidKeyboard?: boolean
  /** The modal's name for screen readers. */
  'aria-label'?: string
  children?: ReactNode
}

interface ModalViewProps extends ModalSettings {
  /** Changes to false once, when the modal has to leave. */
  visible: boolean
  /** True if the modal is on top and should have the focus. */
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
    // Use a timer, because a hidden page pauses its animations and the next modals must not wait
    // for that.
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

// Longer lines of text are hard to read.
const widestBlock = 420 * scaleFactor

const styles = StyleSheet.create({
  window: { ...StyleSheet.absoluteFill, outlineWidth: 0 },
  area: { flex: 1, justifyContent: 'center' },
  block: { alignSelf: 'center', maxHeight: '100%' },
})
