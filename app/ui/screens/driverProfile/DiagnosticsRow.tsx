/*
 * Offers a settings row that sends a diagnostic report and then shows the returned id in a dialog.
 * A press only submits the form; the form's handler dispatches the action and stores the id, and
 * the stored id opens the dialog.
 */
import { sendDiagnostics } from 'app/actions/diagnostics'
import { Form, submitForm } from 'app/core/forms'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { WarningModal } from 'app/ui/components/WarningModal'
import { FormErrors } from 'app/ui/forms/FormErrors'
import { useAppDispatch } from 'app/ui/hooks/store'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { View } from 'react-native'
import { SettingRow } from './rows'

const FORM = 'driverProfileForm'

const sentIcon = (
  <FontAwesomeIcon name="check" size={Math.round(32 * scaleFactor)} color={Colors.yellowColor} />
)

export function DiagnosticsRow() {
  const dispatch = useAppDispatch()
  // Null keeps the dialog hidden. If sending fails, the id is never set, so no success message
  // appears. OK sets it back to null, so that the next report can open the dialog again.
  const [reportId, setReportId] = useState<string | null>(null)
  return (
    <Form name={FORM} onSubmit={async () => setReportId(await dispatch(sendDiagnostics()))}>
      <View>
        <SettingRow
          icon="paper-plane"
          text="Send App Diagnostic Report"
          onPress={() => dispatch(submitForm(FORM))}
        />
        <FormErrors />
      </View>
      <WarningModal
        visible={reportId !== null}
        icon={sentIcon}
        titleText={`You have sent a diagnostic report to the server. The report id is ${reportId}.`}
        continueButtonText="OK"
        onContinue={() => setReportId(null)}
      />
    </Form>
  )
}
