/*
 * Gives `ProfilePictureButton` its round shape and decides what the driver sees in and on it.
 * Onboarding shows an invitation until there is a picture; later, a plain glyph stands in for it
 * and an EDIT strip lies on top. The path and the callback go through to the button untouched.
 */
import { SimpleLineIcon } from 'app/ui/components/GlyphIcons'
import { bold, Colors, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { ProfilePictureButton, type ProfilePictureButtonProps } from './ProfilePictureButton'

type DriverPictureProps = Pick<
  ProfilePictureButtonProps,
  'avatarPath' | 'onSelectNewProfilePicture'
> & { initialSetup: boolean }

/** Shows the driver's picture in the driver's own form. */
export function DriverPicture({ initialSetup, ...props }: DriverPictureProps) {
  // The strip is drawn with or without a picture. In onboarding it is left out, as the invitation
  // already asks for a press.
  return (
    <View style={styles.row}>
      <ProfilePictureButton
        {...props}
        renderMissingAvatar={() => (initialSetup ? <Invitation /> : glyph)}
        profilePicViewStyle={styles.frame}
        profilePicImageStyle={styles.picture}
        profilePicChildContainerStyle={styles.layer}
      >
        {!initialSetup && (
          <View style={styles.strip}>
            <Text maxFontSizeMultiplier={largestText} style={[styles.label, styles.edit]}>
              EDIT
            </Text>
          </View>
        )}
      </ProfilePictureButton>
    </View>
  )
}

const glyph = <SimpleLineIcon name="user" size={48 * scaleFactor} color={Colors.offWhiteColor} />

const Invitation = () => (
  <>
    <SimpleLineIcon name="user-follow" size={28 * scaleFactor} color={Colors.goldColor} />
    <Text maxFontSizeMultiplier={largestText} style={styles.label}>
      {'ADD PROFILE\nPICTURE'}
    </Text>
  </>
)

/**
 * Limits how far the phone's text size setting enlarges the labels: 10 grows to 11 at most, which
 * still fits in the strip with its height of 16.
 */
const largestText = 1.1
/**
 * Half of it is the frame's corner radius, which makes a circle; the hidden overflow cuts picture
 * and strip to that shape.
 */
const size = 80 * scaleFactor

const styles = StyleSheet.create({
  row: { alignItems: 'center' },
  frame: {
    width: size,
    height: size,
    borderRadius: size / 2,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.textInputColors.background,
  },
  picture: { width: size, height: size },
  layer: { justifyContent: 'flex-end' },
  strip: {
    height: 16 * scaleFactor,
    alignItems: 'center',
    backgroundColor: Colors.goldColor,
  },
  label: { ...bold(10 * scaleFactor), lineHeight: 12 * scaleFactor, textAlign: 'center' },
  edit: { color: Colors.darkGrayColor },
})
