/*
 * Shows a fatal error and offers to send a diagnostic report about it. The report form tells the
 * screen when sending starts and ends, and the screen covers itself with a busy overlay in
 * between. After a successful report, the form gives way to the ID that was returned.
 */
import { sendDiagnostics } from 'app/actions/diagnostics'
import { Form, submitForm } from 'app/core/forms'
import { LoadingState } from 'app/models/LoadingState'
import { BusyOverlay } from 'app/ui/components/BusyController'
import { Button } from 'app/ui/components/Button'
import { ModalProvider } from 'app/ui/components/Modal'
import { FormErrors } from 'app/ui/forms/FormErrors'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Colors, CommonStyles } from 'app/ui/theme'
import { useState } from 'react'
import { StyleSheet, Text } from 'react-native'
import { CrashMessage } from './CrashMessage'

const busyReasons = ['SENDING DIAGNOSTIC REPORT']

/** Replaces the app after a fatal error. Shows what happened, and lets the driver report it. */
export function CrashScreen({ error }: { error: Error }) {
  // The comparison is strict: an app that crashed during INIT_SERVICES itself gets no report
  // button.
  const hasServices = useAppSelector(
    state => state.app.loadingState.value > LoadingState.INIT_SERVICES.value,
  )
  // Ignore the busy flags in the store, because the work that set them may never end.
  const [isSending, setIsSending] = useState(false)
  // CrashHandler renders this screen in place of the tree that holds the app's ModalProvider, so
  // it brings its own.
  return (
    <ModalProvider>
      <BusyOverlay isBusy={isSending} reasons={busyReasons}>
        <CrashMessage error={error}>
          {hasServices && <DiagnosticReport onSending={setIsSending} />}
        </CrashMessage>
      </BusyOverlay>
    </ModalProvider>
  )
}

function DiagnosticReport({ onSending }: { onSending: (isSending: boolean) => void }) {
  const [diagnosticId, setDiagnosticId] = useState<string | null>(null)
  const dispatch = useAppDispatch()
  if (diagnosticId) {
    return (
      <Text style={styles.id} selectable>
        Diagnostic ID: {diagnosticId}
      </Text>
    )
  }
  // The overlay is removed on failure too, or it would cover the button for good. The error still
  // passes on to the form, and the button stays for another try.
  const send = async () => {
    onSending(true)
    try {
      setDiagnosticId(await dispatch(sendDiagnostics()))
    } finally {
      onSending(false)
    }
  }
  return (
    <Form name="crashDiagnostics" onSubmit={send}>
      <Button
        text="SEND APP DIAGNOSTIC REPORT"
        onPress={() => dispatch(submitForm('crashDiagnostics'))}
      />
      <FormErrors />
    </Form>
  )
}

const styles = StyleSheet.create({
  id: {
    ...CommonStyles.mainText,
    ...CommonStyles.openSansFont,
    color: Colors.whiteColor,
    textAlign: 'center',
  },
})
