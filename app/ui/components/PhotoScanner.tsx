/*
 * Shows a document's photo together with a button that opens a menu for taking, choosing or
 * removing it. The component doesn't store the path: a choice goes to `onSelectDocumentImage`, and
 * the parent passes the new path back as a prop. `change` maps the chosen menu entry to an action,
 * and `pick` waits for the picture and turns failures into a notice. `usePhoto` supplies the image
 * and tells whether it is missing, which decides if the placeholder appears.
 */
import { getAbsoluteDocumentImagePath } from 'app/actions/document/images'
import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { imagePicker } from 'app/platform/imagePicker'
import { CameraRefusedError } from 'app/platform/imagePicker/types'
import {
  bold,
  Colors,
  commonSizes,
  Scaling,
  scaleFactor,
  scaleValue,
  screenSmallerDim,
} from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { useActionSheet } from './ActionSheet'
import { Button } from './Button'
import { FontAwesomeIcon } from './GlyphIcons'
import { useNotice } from './useNotice'
import { usePhoto } from './usePhoto'

export interface PhotoScannerProps {
  /** An absolute path, or one within the library folder. */
  documentImagePath: string | null
  /** Receives the path of the new photo, or null if the driver removes it. */
  onSelectDocumentImage: (path: string | null) => unknown
  /**
   * Without the button the photo can be viewed, but not changed.
   */
  showButton?: boolean
  /**
   * Matters only while there is no path; with a path, `isMissing` decides about the placeholder.
   */
  indicateWhenNoImage?: boolean
  /** True if the photo exists, but hasn't been downloaded to the phone yet. */
  isAwaited?: boolean
  scanButtonText?: string
  /**
   * Falls back to `scanButtonText`, and then to 'Re-Scan Document'. If only `scanButtonText` is
   * given, the button reads the same with and without a photo.
   */
  rescanButtonText?: string
  disabled?: boolean
  errorMode?: boolean
}

const logger = getLogger('app.ui.components.PhotoScanner')

/**
 * Keeps the small print of a letter page legible, and the file small enough for a slow connection.
 */
const photoOptions = { maxSide: 2000, quality: 0.8 }

/**
 * `change` compares positions in this list, so a new entry or another order requires new indexes
 * there.
 */
const options = ['Take Photo', 'Image Library', 'Cancel']
const removeOption = 'Remove Image'

/** Lets the driver photograph a document, and shows the photo. */
export function PhotoScanner({
  documentImagePath: path,
  onSelectDocumentImage,
  showButton = true,
  indicateWhenNoImage = false,
  isAwaited = false,
  scanButtonText,
  rescanButtonText = scanButtonText,
  disabled = false,
  errorMode = false,
}: PhotoScannerProps) {
  const showActionSheet = useActionSheet()
  const { prompt, showNotice } = useNotice()
  // A null path is passed on as it is, because there is nothing to resolve.
  const { photo, isMissing } = usePhoto(path && getAbsoluteDocumentImagePath(path), box)

  // Takes the promise, not its result, so that a rejected picker ends in the `catch` below. An
  // error from `onSelectDocumentImage` ends there as well.
  const pick = async (photo: Promise<string | null>) => {
    try {
      const picked = await photo
      // Without a picture, the document keeps the one it has.
      if (picked) await onSelectDocumentImage(picked)
    } catch (error) {
      logger.info(describeError(error))
      // A refused camera gets its own text, because the driver can solve that in the phone's
      // settings; other errors get the general one.
      showNotice({ text: error instanceof CameraRefusedError ? refusedText : unreadableText })
    }
  }

  // The entry for removal, at index 3, is offered only if there is a path. Cancel, at index 2,
  // matches none of the conditions and changes nothing.
  const change = async () => {
    const index = await showActionSheet({
      title: 'SELECT DOCUMENT IMAGE',
      options: path ? [...options, removeOption] : options,
      cancelButtonIndex: 2,
      destructiveButtonIndex: 3,
    })
    if (index === 0) await pick(imagePicker.takePhoto(photoOptions))
    if (index === 1) await pick(imagePicker.choosePhoto(photoOptions))
    // Doesn't go through `pick`, which would ignore the null.
    if (index === 3) await onSelectDocumentImage(null)
  }

  return (
    <View style={styles.block}>
      {showButton && (
        <Button
          text={
            path ? (rescanButtonText ?? 'Re-Scan Document') : (scanButtonText ?? 'Scan Document')
          }
          fontSize={Scaling.fontSizes.normalText}
          width={scaleValue(240)}
          height={buttonHeight}
          rightIcon={<FontAwesomeIcon name="plus" size={commonSizes.size14} />}
          disabled={disabled}
          onPress={change}
          viewStyle={[styles.button, disabled && styles.disabled, errorMode && styles.wrong]}
        />
      )}
      {photo}
      {(path ? isMissing : indicateWhenNoImage) && (
        <View style={styles.missing}>
          <Text style={styles.missingText}>{isAwaited ? 'LOADING IMAGE' : 'NO IMAGE'}</Text>
        </View>
      )}
      {prompt}
    </View>
  )
}

const refusedText =
  'The camera cannot be used. Allow it in the settings of your phone, or choose a picture from the image library.'
const unreadableText = 'This picture cannot be read. Please take or choose another one.'

/**
 * A module constant, so each render hands the same object to `usePhoto`.
 */
const box = { width: screenSmallerDim - 4 * commonSizes.size20, height: screenSmallerDim }
/**
 * Half of it is the button's corner radius, which makes the ends round.
 */
const buttonHeight = 48 * scaleFactor

const styles = StyleSheet.create({
  block: { alignItems: 'center', gap: commonSizes.size10 },
  button: { borderRadius: buttonHeight / 2, paddingHorizontal: commonSizes.size20 },
  disabled: { opacity: 0.7 },
  wrong: { borderWidth: 2 * commonSizes.size1, borderColor: Colors.errorTextColor },
  missing: {
    width: scaleValue(240),
    height: scaleValue(60),
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.offWhiteColor,
  },
  missingText: bold('largeText', Colors.darkGrayColor),
})
