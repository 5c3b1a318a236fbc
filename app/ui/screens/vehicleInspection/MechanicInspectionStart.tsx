/*
 * Puts a pause between the driver's part and the review, so that the phone can change hands. It
 * reads no state from the store and changes none; the button passes the ids from the route on to
 * onBegin as they came.
 */
import type { InspectionRoutes } from 'app/actions/ui/routes'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { cancelButton } from 'app/ui/components/headerButtons'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { WideButton } from 'app/ui/screens/shared/WideButton'
import { Colors, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

interface MechanicInspectionStartProps
  extends RouteParams<InspectionRoutes, 'MechanicInspectionStart'> {
  onCancel: () => unknown
  /**
   * The ids may be missing or null, like the route's parameters, and are passed on without a
   * check.
   */
  onBegin: (DVIRRemoteId?: string | null, DVIRId?: number | null) => unknown
}

/** Asks the driver to hand the phone to someone who can review the defects. */
export const MechanicInspectionStart = ({
  DVIRRemoteId,
  DVIRId,
  onCancel,
  onBegin,
}: MechanicInspectionStartProps) => (
  <FormScreen header={{ left: cancelButton(onCancel), title: 'SUPPORT/MECHANIC\nREVIEW MODE' }}>
    <View style={styles.icon}>
      <FontAwesomeIcon name="wrench" size={80 * scaleFactor} color={Colors.goldColor} />
    </View>
    <Text style={screenStyles.text}>
      Please hand your phone to someone qualified to begin the review. This is often a support staff
      member or commercial repair facility.
    </Text>
    <WideButton text="BEGIN INSPECTION" onPress={() => onBegin(DVIRRemoteId, DVIRId)} />
  </FormScreen>
)

const styles = StyleSheet.create({
  icon: { alignItems: 'center', paddingVertical: 16 * scaleFactor },
})
