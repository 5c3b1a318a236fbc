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
  /** `above` and `below` stay in place when the rest scrolls. */
  above?: ReactNode
  below?: ReactNode
  children: ReactNode
}

/**
 * Provides the frame for every screen that the driver fills in. The focused field stays above the
 * keyboard. If errors prevent a submission, the form scrolls to them.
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
