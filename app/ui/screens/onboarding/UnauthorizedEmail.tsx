/*
 * Explains to a driver that no carrier has authorized the email address, and offers two ways on.
 * Searching for a carrier and canceling are left to the caller through callbacks, while getting a
 * device opens the configured web address directly from here. The greeting and the buttons come
 * from the shared welcome components, so this screen adds only its text and actions.
 */
import { Config } from 'app/core/Config'
import { cancelButton } from 'app/ui/components/headerButtons'
import { openAddress } from 'app/ui/components/openAddress'
import { Screen } from 'app/ui/components/Screen'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { CommonStyles } from 'app/ui/theme'
import { ScrollView, Text } from 'react-native'
import { WelcomeAboard, WelcomeButton } from './WelcomeAboard'

/**
 * Both callbacks leave this screen, so the caller decides where the driver goes. Their return
 * values are ignored.
 */
interface UnauthorizedEmailProps {
  onCancel: () => unknown
  onSearchCarrier: () => unknown
}

/** Shows a driver without invitations how to find a carrier. */
export function UnauthorizedEmail({ onCancel, onSearchCarrier }: UnauthorizedEmailProps) {
  return (
    <Screen header={{ left: cancelButton(onCancel) }}>
      <ScrollView contentContainerStyle={screenStyles.column}>
        <WelcomeAboard>
          <Text style={screenStyles.centeredText}>
            Your email <Text style={CommonStyles.sansBold}>has not been authorized</Text> to use a
            Korvanta device by a carrier. Try using our find carrier tool to search for your carrier
            and ask them for authorization.
          </Text>
        </WelcomeAboard>
        <WelcomeButton text="FIND YOUR CARRIER" icon="search" onPress={onSearchCarrier} />
        <WelcomeButton
          question="Don't have a carrier or are you an owner-owner operator and want to get an ELD for yourself?"
          text="GET AN ELD NOW"
          icon="external-link"
          onPress={() => openAddress(Config.WEB_URL)}
        />
      </ScrollView>
    </Screen>
  )
}
