import { CommonStyles } from 'app/ui/theme'
import { isValidElement, type ReactElement, type ReactNode, type Ref } from 'react'
import { type ScrollView, type StyleProp, View, type ViewProps, type ViewStyle } from 'react-native'
import { KeyboardAwareScroll, type KeyboardAwareScrollProps } from './KeyboardAwareScroll'
import { NavHeader, type NavHeaderProps } from './NavHeader'

interface CommonProps {
  /** An element, or the props of a `NavHeader`. */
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
  /** Makes the body scroll, so that the focused input stays above the keyboard. */
  avoidKeyboard: true
  bodyRef?: Ref<ScrollView>
  viewProps?: KeyboardAwareScrollProps
}

export type ScreenProps = PlainScreenProps | ScrollingScreenProps

/** Shows the standard layout of a screen: the header bar above the body. */
export const Screen = (props: ScreenProps) => (
  <ScreenFrame header={props.header}>{renderBody(props)}</ScreenFrame>
)

/** Shows the standard layout for a screen whose body has several parts. */
export const ScreenFrame = ({ header, children }: Pick<CommonProps, 'header' | 'children'>) => (
  // Needed in a full-screen modal, which centers its content.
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
