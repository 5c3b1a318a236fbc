import { type PressAction, usePressGuard } from 'app/ui/hooks/usePressGuard'
import { createContext, type ReactNode, type Ref, use } from 'react'
import {
  Pressable,
  type PressableProps,
  type StyleProp,
  type View,
  type ViewStyle,
} from 'react-native'

export interface TouchableProps extends Omit<PressableProps, 'children' | 'onPress' | 'style'> {
  onPress?: PressAction
  /** Opacity while pressed. */
  activeOpacity?: number
  style?: StyleProp<ViewStyle>
  children?: ReactNode
  ref?: Ref<View>
}

/** True while the truck is moving. Disables every touchable within the context. */
export const MovingContext = createContext(false)

/**
 * Dims while pressed. Like all touchables here, it ignores presses until the previous one is done.
 */
export function TouchableOpacity({ activeOpacity = 0.5, style, ...props }: TouchableProps) {
  return <Touchable {...props} style={style} pressedStyle={{ opacity: activeOpacity }} />
}

export function TouchableWithoutFeedback(props: TouchableProps) {
  return <Touchable {...props} />
}

export function TouchableHighlight({
  activeOpacity = 0.85,
  underlayColor = 'black',
  ...props
}: TouchableProps & { underlayColor?: string }) {
  const pressedStyle = { opacity: activeOpacity, backgroundColor: underlayColor }
  return <Touchable {...props} pressedStyle={pressedStyle} />
}

function Touchable({
  role = 'button',
  onPress,
  style,
  pressedStyle,
  disabled,
  ...props
}: TouchableProps & { pressedStyle?: ViewStyle }) {
  const press = usePressGuard(onPress)
  const isMoving = use(MovingContext)
  return (
    <Pressable
      {...(role !== 'button' && pressBySpace)}
      {...props}
      role={role}
      disabled={disabled || isMoving}
      onPress={press}
      style={({ pressed }) => [style, pressed && pressedStyle]}
    />
  )
}

/**
 * In a browser, only buttons react to the space bar automatically. This makes checkboxes react to
 * it, too.
 */
const pressBySpace = {
  onKeyDown(event: KeyEvent) {
    if (event.key !== ' ') return
    event.preventDefault()
    event.currentTarget.click?.()
  },
}

interface KeyEvent {
  key?: string
  currentTarget: { click?(): void }
  preventDefault(): void
}
