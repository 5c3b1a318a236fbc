/*
 * Turns a press on the picture into a new path, a removal or no change. The action sheet returns
 * an index, `change` starts the matching picker, and `pick` reports the path if there is one. The
 * button doesn't remember the result: the caller has to pass the new `avatarPath` back in to have
 * it shown.
 */
import { getAbsoluteAvatarPath } from 'app/actions/profile'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { imagePicker } from 'app/platform/imagePicker'
import { useActionSheet } from 'app/ui/components/ActionSheet'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { useFileUri } from 'app/ui/hooks/useFileUri'
import type { ReactNode } from 'react'
import {
  Image,
  type ImageStyle,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'

export interface ProfilePictureButtonProps {
  avatarPath: string | null
  /** Draws the replacement when there is no picture. */
  renderMissingAvatar: () => ReactNode
  profilePicViewStyle: StyleProp<ViewStyle>
  profilePicImageStyle: StyleProp<ImageStyle>
  /** Style of the layer that holds the children, on top of the picture. */
  profilePicChildContainerStyle?: StyleProp<ViewStyle>
  /** Receives the path of the new picture, or null if the driver removes it. */
  onSelectNewProfilePicture: (path: string | null) => unknown
  children?: ReactNode
}

const logger = getLogger('app.ui.account.ProfilePictureButton')

const AvatarSettings = { width: 256, height: 256 }

/**
 * `change` refers to these by position: 0 and 1 start a picker, 2 cancels. Appending
 * `removeOption` gives it index 3, so a new entry here shifts the numbers there.
 */
const options = ['Take Photo', 'Photo Library', 'Cancel']
const removeOption = 'Remove Photo'

/** Shows the driver's picture, and lets the driver change it with a press. */
export function ProfilePictureButton({
  avatarPath,
  renderMissingAvatar,
  profilePicViewStyle,
  profilePicImageStyle,
  profilePicChildContainerStyle,
  onSelectNewProfilePicture,
  children,
}: ProfilePictureButtonProps) {
  const showActionSheet = useActionSheet()
  // A null path skips the conversion. As long as there is no URI, the replacement is drawn.
  const uri = useFileUri(avatarPath && getAbsoluteAvatarPath(avatarPath))

  // Takes a promise that is already running. A failure is logged and then treated like a null
  // result: the current picture stays, and the callback isn't called. Null reaches the callback
  // only through the removal option.
  const pick = async (photo: Promise<string | null>) => {
    const path = await photo.catch(error => {
      logger.info(toError(error).message)
      return null
    })
    if (path) await onSelectNewProfilePicture(path)
  }

  // Without a picture there is no fourth option, so index 3 can't be the answer. Cancelling gives
  // 2, which matches none of the conditions.
  const change = async () => {
    const index = await showActionSheet({
      title: 'SELECT PHOTO',
      options: avatarPath ? [...options, removeOption] : options,
      cancelButtonIndex: 2,
      destructiveButtonIndex: 3,
    })
    const cropTo = AvatarSettings
    if (index === 0) await pick(imagePicker.takePhoto({ cropTo, frontCamera: true }))
    if (index === 1) await pick(imagePicker.choosePhoto({ cropTo }))
    if (index === 3) await onSelectNewProfilePicture(null)
  }

  return (
    <TouchableOpacity aria-label="Profile picture" onPress={change}>
      <View style={profilePicViewStyle}>
        {uri ? <Image source={{ uri }} style={profilePicImageStyle} /> : renderMissingAvatar()}
        <View style={[StyleSheet.absoluteFill, profilePicChildContainerStyle]}>{children}</View>
      </View>
    </TouchableOpacity>
  )
}
