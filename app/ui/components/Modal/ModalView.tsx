import { modality } from 'app/platform/modality'
import { ScreenContainer } from 'app/ui/components/ScreenContainer'
import { type PressAction, usePressGuard } from 'app/ui/hooks/usePressGuard'
import { CommonStyles, scaleFactor } from 'app/ui/theme'
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import {
  Animated,
  KeyboardAvoidingView,
  type LayoutChangeEvent,
  type StyleProp,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native'
import { useTransition } from './useTransition'

type Animation = 'none' | 'slide' | 'slideVertical' | 'fade'

export interface ModalSettings {
  /** A change has no effect on a modal that is shown. */
  animation?: Animation
  /** Fills the window instead of a centred block. */
  fullScreen?: boolean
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
  const { onModalShow, onModalHide } = props
  const [animation] = useState(props.animation ?? 'fade')
  const requestClose = usePressGuard(props.onRequestClose)
  const window = useWindowDimensions()
  const view = useRef<View>(null)
  const transition = useTransition(visible, animation === 'none' ? 0 : 300, () =>
    visible ? onModalShow() : onModalHide(),
  )

  const closeLatest = useEffectEvent(requestClose)
  useEffect(() => {
    if (isActive && view.current) return modality.enter(view.current, () => closeLatest())
  }, [isActive])

  const area = (
    <Animated.View
      pointerEvents="box-none"
      onLayout={props.onLayout}
      style={[
        styles.area,
        !fullScreen && { margin: window.width * 0.05 },
        style,
        getMovement(animation, transition, window),
      ]}
    >
      {fullScreen ? (
        <ScreenContainer>
          <View style={[CommonStyles.modalContentBlockFullScreen, contentStyle]}>{children}</View>
        </ScreenContainer>
      ) : (
        <View
          style={[
            CommonStyles.modalContentBlock,
            styles.block,
            { width: Math.min(window.width * 0.9 - 40, widestBlock) },
            contentStyle,
          ]}
        >
          {children}
        </View>
      )}
    </Animated.View>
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

function getMovement(
  animation: Animation,
  transition: Animated.Value,
  window: { width: number; height: number },
) {
  if (animation === 'none') return undefined
  if (animation === 'fade') return { opacity: transition }
  const distance = animation === 'slide' ? window.width : window.height
  const offset = transition.interpolate({ inputRange: [0, 1], outputRange: [distance, 0] })
  return { transform: [animation === 'slide' ? { translateX: offset } : { translateY: offset }] }
}

// Longer lines are hard to read.
const widestBlock = 420 * scaleFactor

const styles = StyleSheet.create({
  window: { ...StyleSheet.absoluteFill, outlineWidth: 0 },
  area: { flex: 1, justifyContent: 'center' },
  block: { alignSelf: 'center', maxHeight: '100%' },
})
