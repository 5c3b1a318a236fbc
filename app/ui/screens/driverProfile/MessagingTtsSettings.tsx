/*
 * Lets the driver pick speech, a chime or silence for new messages, and offers a new check for
 * whatever isn't working on the phone. The store tells which outputs are ready; this disables
 * options and determines the one selected at the start. The header's UPDATE button submits the
 * form, whose handler stores the choice and then leaves the screen.
 */
import { checkTtsStatus, loadNotificationSound, setMessagingTtsOption } from 'app/actions/messaging'
import { Field, Form } from 'app/core/forms'
import { MessagingTtsOptions } from 'app/models/messaging/messagingConstants'
import type { MessagesState } from 'app/reducers/messages'
import { Button } from 'app/ui/components/Button'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import { useNotice } from 'app/ui/components/useNotice'
import { Checkbox } from 'app/ui/forms/Checkbox'
import { FormErrors } from 'app/ui/forms/FormErrors'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { useLeaveWithoutMessaging } from 'app/ui/screens/shared/useLeaveWithoutMessaging'
import { Colors, Scaling, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'

/**
 * Connects the UPDATE button in the header with the form.
 */
const FORM = 'messagingTtsOptionForm'

const { SPEECH, CHIME, OFF } = MessagingTtsOptions

interface MessagingTtsSettingsProps {
  onCancel: () => unknown
  onUpdate: () => unknown
}

/** Lets the driver choose how to be notified of new messages. */
export function MessagingTtsSettings({ onCancel, onUpdate }: MessagingTtsSettingsProps) {
  const dispatch = useAppDispatch()
  const submit = useSubmit(FORM)
  const isTtsReady = useAppSelector(({ messages }) => messages.isTtsReady)
  const isSoundReady = useAppSelector(({ messages }) => messages.isNotificationSoundReady)
  // Follows the store, but only its first value reaches the form.
  const available = useAppSelector(({ messages }) => getAvailableOption(messages))
  // State without a setter keeps the same object for as long as the screen is open. If CHECK AGAIN
  // makes speech available later, the form's initial value stays as it was and the driver decides
  // whether to switch.
  const [initialValues] = useState({ messagingTtsOption: available })
  const { prompt, showNotice } = useNotice()
  // The settings make no sense without messaging, so the screen is left as if canceled when the
  // carrier turns it off.
  useLeaveWithoutMessaging(onCancel)

  // Returning early keeps the screen open, because only onUpdate leaves it. A failed dispatch
  // skips onUpdate too.
  const save = async ({ messagingTtsOption }: { messagingTtsOption: string | null }) => {
    // The value is null once the driver has cleared the selected option.
    if (!messagingTtsOption) {
      showNotice({ text: 'Please select a notification method for incoming messages.' })
      return
    }
    await dispatch(setMessagingTtsOption(messagingTtsOption))
    await onUpdate()
  }

  return (
    <FormScreen
      header={{
        left: cancelButton(onCancel),
        title: 'MESSAGING\nTEXT-TO-SPEECH SETTINGS',
        right: doneButton('UPDATE', submit),
      }}
    >
      {prompt}
      {!isTtsReady && (
        <Unavailable
          text="Text-to-speech is unavailable."
          onCheck={() => dispatch(checkTtsStatus(true))}
        />
      )}
      {!isSoundReady && (
        <Unavailable
          text="Notification chime is unavailable."
          onCheck={() => dispatch(loadNotificationSound(true))}
        />
      )}
      <Text style={screenStyles.text}>
        Please select a method for the app to notify you when a new chat message is received:
      </Text>
      <Form name={FORM} initialValues={initialValues} onSubmit={save}>
        <Option value={SPEECH} text="Convert message text to speech" isReady={isTtsReady} />
        <Option value={CHIME} text="Play a notification chime" isReady={isSoundReady} />
        <Option value={OFF} text="Do not notify with sound" />
        <FormErrors />
      </Form>
    </FormScreen>
  )
}

/** Returns the option that the driver has chosen, or the closest one that works on this phone. */
function getAvailableOption(messages: MessagesState) {
  // The order of the two steps matters, because the second also checks the result of the first.
  // With SPEECH chosen and neither output ready, the first step gives CHIME and the second OFF.
  // CHIME without a sound becomes OFF and never SPEECH. The stored option itself isn't changed
  // here, only when the driver saves.
  const { ttsOption, isTtsReady, isNotificationSoundReady } = messages
  const option = ttsOption === SPEECH && !isTtsReady ? CHIME : ttsOption
  return option === CHIME && !isNotificationSoundReady ? OFF : option
}

/**
 * Tells what is missing and offers to check again. The parent removes it as soon as the store
 * reports that the output is ready.
 */
function Unavailable({ text, onCheck }: { text: string; onCheck: () => unknown }) {
  return (
    <View style={styles.unavailable}>
      <Text style={[screenStyles.text, styles.text]}>{text}</Text>
      <Button
        text="CHECK AGAIN"
        width={100 * scaleFactor}
        height={40 * scaleFactor}
        fontSize={Scaling.fontSizes.smallText}
        onPress={onCheck}
      />
    </View>
  )
}

/**
 * One choice of the group. All options use the same field name and differ in their value, so the
 * form holds a single selection and choosing one replaces another.
 */
function Option({
  value,
  text,
  isReady = true,
}: {
  value: string
  text: string
  /**
   * Defaults to true for OFF, which needs neither speech nor sound. Options that aren't ready
   * can't be pressed and get a different color.
   */
  isReady?: boolean
}) {
  return (
    <Field
      name="messagingTtsOption"
      component={Checkbox}
      selectedValue={value}
      text={text}
      selectedColor={Colors.listItemColors.selectedText}
      disabled={!isReady}
      unselectedColor={isReady ? undefined : Colors.offWhiteColor}
    />
  )
}

/**
 * The text takes the width that the button leaves free.
 */
const styles = StyleSheet.create({
  unavailable: { flexDirection: 'row', alignItems: 'center', gap: 12 * scaleFactor },
  text: { flex: 1 },
})
