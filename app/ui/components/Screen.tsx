import { CommonStyles } from 'app/ui/theme'
import { isValidElement, type ReactElement, type ReactNode, type Ref } from 'react'
import { type ScrollView, type StyleProp, View, type ViewProps, type ViewStyle } from 'react-native'
import { KeyboardAwareScroll, type KeyboardAwareScrollProps } from './KeyboardAwareScroll'
import { NavHeader, type NavHeaderProps } from './NavHeader'

interface CommonProps {
  /** A finished element, or what a `NavHeader` shows. */
  header?: ReactElement | NavHeaderProps | false
  bodyStyle?: StyleProp<ViewStyle>
  children?: ReactNode
}

interface PlainScreenProps extends CommonProps {
  avoidKeyboard?: false
  bodyRef?: Ref<View>
  viewProps?: ViewProps
}

interface ScrollingScreenProps extends CommonProps {
  /** Makes the body scroll the focused input above the keyboard. */
  avoidKeyboard: true
  bodyRef?: Ref<ScrollView>
  viewProps?: KeyboardAwareScrollProps
}

export type ScreenProps = PlainScreenProps | ScrollingScreenProps

/** The standard layout of a screen: its header bar above its body. */
export const Screen = (props: ScreenProps) => (
  <ScreenFrame header={props.header}>{renderBody(props)}</ScreenFrame>
)

/** The same for a screen whose body has several parts. */
export const ScreenFrame = ({ header, children }: Pick<CommonProps, 'header' | 'children'>) => (
  // A full-screen modal centres what it holds.
  <View style={[CommonStyles.container, { alignSelf: 'stretch' }]}>
    {isValidElement(header) ? header : header && <NavHeader {...header} />}
    {children}
  </View>
)

function renderBody(props: ScreenProps) {
  const style = [{ flex: 1 }, props.bodyStyle]
  return props.avoidKeyboard ? (
    <KeyboardAwareScroll {...props.viewProps} ref={props.bodyRef} style={style}>
      {props.children}
    </KeyboardAwareScroll>
  ) : (
    <View {...props.viewProps} ref={props.bodyRef} style={style}>
      {props.children}
    </View>
  )
}
