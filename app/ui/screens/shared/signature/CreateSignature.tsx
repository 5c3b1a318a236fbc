/*
 * Collects a drawn signature, and a name if the route asks for one, and puts them into the store
 * before leaving the screen. CONFIRM takes one of two paths: it either runs the confirmation
 * directly or submits the name form, which stores the name and then runs the same confirmation.
 * That step reads the picture from the pad through a ref, updates the driver's saved signature
 * where this is allowed, and leaves last.
 */
import { deleteSavedSignature, saveSignature, setName, setSignature } from 'app/actions/signature'
import type { SharedRoutes } from 'app/actions/ui/routes'
import { Button } from 'app/ui/components/Button'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useNotice } from 'app/ui/components/useNotice'
import { Switch } from 'app/ui/forms/Switch'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useMainViewDimensions } from 'app/ui/hooks/dimensions'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { useRef, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { toDataUri } from './dataUri'
import { SignaturePad, type SignaturePadHandle } from './SignaturePad'
import { type Name, SignerName } from './SignerName'

/**
 * The header's submit function and the name form must use the same name, or CONFIRM would not
 * reach the form.
 */
const FORM = 'nameInfo'

interface CreateSignatureProps extends RouteParams<SharedRoutes, 'CreateSignature'> {
  onCancel: () => unknown
  onConfirm: () => unknown
}

/** Lets the signer draw a signature for the previous screen. Drivers can save it for next time. */
export function CreateSignature({
  requireName = false,
  allowSavingSignature = true,
  onCancel,
  onConfirm,
}: CreateSignatureProps) {
  const dispatch = useAppDispatch()
  // Saved signatures belong to the driver's account.
  const hasAccount = useAppSelector(state => state.user?.isELogging === false)
  const canSave = allowSavingSignature && hasAccount
  const [isSaving, setSaving] = useState(true)
  // The number serves as the pad's key: CLEAR ALL raises it from 0 to 1, which replaces the pad
  // with an empty one. CONFIRM stays disabled while the sheet is blank.
  const [sheet, setSheet] = useState({ number: 0, isBlank: true })
  const pad = useRef<SignaturePadHandle>(null)
  const { width, height } = useMainViewDimensions()
  const { prompt, attempt } = useNotice()
  const submitName = useSubmit(FORM)

  const confirm = async () => {
    const png = await pad.current!.toPng()
    // Switching the choice off does more than skip the saving: it deletes the signature that was
    // saved earlier. If this step fails, the signature isn't set and the screen stays open.
    if (canSave) await dispatch(isSaving ? saveSignature(png) : deleteSavedSignature())
    // The store gets a data URI, whereas the saved signature is the bare Base64 text.
    dispatch(setSignature(toDataUri(png)))
    onConfirm()
  }
  const confirmWithName = ({ firstName, lastName }: Name) => {
    dispatch(setName(firstName, lastName))
    // Returns the promise, so that the form can follow the whole confirmation and not just the
    // storing of the name.
    return confirm()
  }

  return (
    <Screen
      avoidKeyboard
      header={{
        left: cancelButton(onCancel),
        title: 'CREATE SIGNATURE',
        right: doneButton('CONFIRM', requireName ? submitName : () => attempt(confirm), {
          disabled: sheet.isBlank,
        }),
      }}
      viewProps={{ contentContainerStyle: styles.content }}
    >
      {canSave && (
        <View style={styles.choice}>
          <Switch
            value={isSaving}
            onValueChange={setSaving}
            trackColor={trackColor}
            aria-label="SAVE SIGNATURE"
          />
          <Text aria-hidden style={styles.label} onPress={() => setSaving(!isSaving)}>
            SAVE SIGNATURE
          </Text>
        </View>
      )}
      <View style={styles.paper}>
        <SignaturePad
          key={sheet.number}
          ref={pad}
          width={Math.min(width, height)}
          onStroke={() => setSheet(old => (old.isBlank ? { ...old, isBlank: false } : old))}
        />
        <View style={styles.line} />
        <Button
          text="CLEAR ALL"
          width={110 * scaleFactor}
          height={40 * scaleFactor}
          fontSize={Scaling.fontSizes.smallerText}
          bgColor={Colors.pureWhiteColor}
          viewStyle={styles.clear}
          onPress={() => setSheet({ number: sheet.number + 1, isBlank: true })}
        />
      </View>
      {requireName && <SignerName name={FORM} onSubmit={confirmWithName} />}
      {prompt}
    </Screen>
  )
}

const trackColor = { false: Colors.circleFadeColor, true: Colors.greenColor }

const styles = StyleSheet.create({
  content: { alignItems: 'center', gap: 10 * scaleFactor, paddingVertical: 10 * scaleFactor },
  choice: { flexDirection: 'row', alignItems: 'center', gap: 10 * scaleFactor },
  label: { ...screenStyles.text, ...CommonStyles.sansBold },
  paper: {
    alignItems: 'center',
    gap: 6 * scaleFactor,
    paddingBottom: 6 * scaleFactor,
    backgroundColor: Colors.pureWhiteColor,
  },
  line: {
    alignSelf: 'stretch',
    height: scaleFactor,
    marginHorizontal: 20 * scaleFactor,
    backgroundColor: Colors.darkGrayColor,
  },
  clear: { borderWidth: scaleFactor, borderColor: Colors.offWhiteColor },
})
