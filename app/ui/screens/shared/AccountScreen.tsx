import { BackgroundImageContainer } from 'app/ui/components/BackgroundImageContainer'
import { Images } from 'app/ui/components/Images'
import { KeyboardAwareScroll } from 'app/ui/components/KeyboardAwareScroll'
import type { NavHeaderProps } from 'app/ui/components/NavHeader'
import { Screen } from 'app/ui/components/Screen'
import type { ReactNode } from 'react'
import { screenStyles } from './styles'

interface AccountScreenProps {
  header: NavHeaderProps
  children: ReactNode
}

/** The layout of the screens that ask for an e-mail address or a password. */
export function AccountScreen({ header, children }: AccountScreenProps) {
  return (
    <Screen header={header}>
      <BackgroundImageContainer source={Images.LoginBackground}>
        <KeyboardAwareScroll contentContainerStyle={screenStyles.column}>
          {children}
        </KeyboardAwareScroll>
      </BackgroundImageContainer>
    </Screen>
  )
}
