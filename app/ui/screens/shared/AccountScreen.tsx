import { BackgroundImageContainer } from 'app/ui/components/BackgroundImageContainer'
import { Images } from 'app/ui/components/Images'
import { KeyboardAwareScroll } from 'app/ui/components/KeyboardAwareScroll'
import type { NavHeaderProps } from 'app/ui/components/NavHeader'
import { Screen } from 'app/ui/components/Screen'
import { scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'

interface AccountScreenProps {
  header: NavHeaderProps
  children: ReactNode
}

/** The layout of the screens that ask for an e-mail address or a password. */
export function AccountScreen({ header, children }: AccountScreenProps) {
  return (
    <Screen header={header}>
      <BackgroundImageContainer source={Images.LoginBackground}>
        <KeyboardAwareScroll contentContainerStyle={styles.content}>{children}</KeyboardAwareScroll>
      </BackgroundImageContainer>
    </Screen>
  )
}

const styles = StyleSheet.create({
  content: {
    width: '100%',
    maxWidth: 420 * scaleFactor,
    alignSelf: 'center',
    padding: 14 * scaleFactor,
    gap: 12 * scaleFactor,
  },
})
