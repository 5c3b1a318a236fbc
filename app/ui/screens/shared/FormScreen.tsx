import { KeyboardAwareScroll } from 'app/ui/components/KeyboardAwareScroll'
import type { NavHeaderProps } from 'app/ui/components/NavHeader'
import { ScreenFrame } from 'app/ui/components/Screen'
import type { ReactNode, Ref } from 'react'
import type { ImageSourcePropType, ScrollView } from 'react-native'
import { screenStyles } from './styles'

export interface FormScreenProps {
  /** Its right button submits the form, with `useSubmit`. */
  header: NavHeaderProps
  /** A picture behind the form. */
  background?: ImageSourcePropType
  bodyRef?: Ref<ScrollView>
  /** These stay when the rest is scrolled. */
  above?: ReactNode
  below?: ReactNode
  children: ReactNode
}

/**
 * The frame of every screen that the driver fills in. The focused field stays above the keyboard; when
 * a form's errors stop its submission, they are scrolled into sight.
 */
export function FormScreen({
  header,
  background,
  bodyRef,
  above,
  below,
  children,
}: FormScreenProps) {
  return (
    <ScreenFrame header={header}>
      {above}
      <KeyboardAwareScroll
        ref={bodyRef}
        background={background}
        contentContainerStyle={screenStyles.column}
      >
        {children}
      </KeyboardAwareScroll>
      {below}
    </ScreenFrame>
  )
}
