/*
 * Takes the driver's remarks and signature and completes the working report. Submitting the form
 * runs `sign`, which asks for confirmation if there are defects, then signs, saves and does the
 * follow-up work for a trip task or the report list. The signature lives in the store, where a
 * separate screen puts it, and is cleared when the driver goes back or finishes. New and updated
 * reports leave through different callbacks.
 */
import { setSignature } from 'app/actions/signature'
import { completeTask } from 'app/actions/tripWorkflow'
import {
  refreshActiveDVIRList,
  saveWorkingDVIR,
  signWorkingDVIR,
} from 'app/actions/vehicleInspection'
import { describeError } from 'app/core/errors'
import { Form } from 'app/core/forms'
import { getLogger } from 'app/core/logging'
import { buildInspectionResponses } from 'app/models/tripWorkflow/taskResponses'
import type { State } from 'app/types'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { DriverSignature } from 'app/ui/screens/shared/signature/DriverSignature'
import { useDriverSignature } from 'app/ui/screens/shared/signature/useDriverSignature'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { CommonStyles } from 'app/ui/theme'
import { useState } from 'react'
import { Text } from 'react-native'
import { useStore } from 'react-redux'
import { DefectsWarning } from './DefectsWarning'
import { InspectionProgress } from './InspectionProgress'
import { noRemarks, type Remarks, RemarksField } from './RemarksField'
import { ReportedDefects } from './ReportedDefects'
import { useWorkingDVIR } from './useWorkingDVIR'

/**
 * `useSubmit` and the form must use the same name, or the header button would not submit this
 * form.
 */
const FORM = 'signDVIRForm'

const logger = getLogger('app.ui.screens.vehicleInspection.SignDVIR')

interface SignDVIRProps {
  onBack: () => unknown
  onSignature: () => unknown
  onFinishNew: () => unknown
  onFinishUpdate: () => unknown
}

/** Lets the driver sign the result of the inspection, which turns it into a report. */
export function SignDVIR({ onBack, onSignature, onFinishNew, onFinishUpdate }: SignDVIRProps) {
  const store = useStore<State>()
  const dispatch = useAppDispatch()
  const isNew = useAppSelector(state => state.wizard.vehicleInspection?.workingDVIRIsNew)
  // The fallback lets the defect count below work when the working report has no defects yet.
  const { inspectedAt, vehicle, trailers, defects = [] } = useWorkingDVIR()
  const { signature } = useDriverSignature()
  const [isWarned, setWarned] = useState(false)
  const submit = useSubmit(FORM)
  const hasDefects = defects.length > 0

  // With two defects, the first submit only opens the warning and returns. Confirming it submits
  // again while `isWarned` is true, and this second pass signs the report. Without defects, the
  // first submit signs at once.
  const sign = async ({ notes }: Remarks) => {
    // Confirming the warning submits the form again.
    if (hasDefects && !isWarned) return setWarned(true)
    setWarned(false)
    // The signature can't be null here, because the finish button is disabled without one and the
    // warning opens only after that button was used. Signing comes before saving, so that the
    // saved report includes the signature and remarks.
    dispatch(signWorkingDVIR(signature!, notes))
    await dispatch(saveWorkingDVIR())
    // Read after the save has finished, because the values of the last render may be outdated by
    // then.
    const { activeForm, activeTaskId } = store.getState().tripWorkflow
    // The id is compared with null, so an id of 0 would still count as a task. Updating an
    // existing report never completes a task.
    if (isNew && activeTaskId !== null && activeForm?.dvir) {
      const responses = buildInspectionResponses(inspectedAt!, hasDefects)
      // Not caught, unlike the refresh below: if completing the task rejects, the signature is
      // kept and the screen stays open.
      await dispatch(completeTask(activeTaskId, { name: activeForm.formName, responses }))
    } else if (isNew) {
      // The report is already saved here, so a failed refresh is only logged and doesn't keep the
      // driver from finishing.
      await dispatch(refreshActiveDVIRList(store.getState().vehicle)).catch(error =>
        logger.warn(`refresh failed with error=${describeError(error)}`),
      )
    }
    // Cleared last, so a failure in an awaited step above leaves the signature in place for
    // another try.
    dispatch(setSignature(null))
    return isNew ? onFinishNew() : onFinishUpdate()
  }
  // Drops the signature, so the driver has to sign again after returning from the earlier steps,
  // where the defects may have changed.
  const goBack = () => {
    dispatch(setSignature(null))
    return onBack()
  }

  return (
    <FormScreen
      header={{
        left: backButton(goBack),
        title: 'SIGN DVIR',
        right: doneButton('FINISH', submit, { disabled: signature === null }),
      }}
    >
      <InspectionProgress step={4} />
      <Text style={[screenStyles.text, CommonStyles.sansBold]}>
        {hasDefects
          ? 'I am confirming that I found the following defective item(s):'
          : 'I am confirming that the condition of the vehicle and trailers are satisfactory.'}
      </Text>
      {hasDefects && (
        <ReportedDefects
          powerUnitNumber={vehicle?.cmvPowerUnitNumber}
          trailers={trailers}
          defects={defects}
        />
      )}
      <Form name={FORM} initialValues={noRemarks} onSubmit={sign}>
        <RemarksField title="REMARKS" />
      </Form>
      <DriverSignature title="DRIVER'S SIGNATURE" onPress={onSignature} />
      <DefectsWarning visible={isWarned} onCancel={() => setWarned(false)} onConfirm={submit} />
    </FormScreen>
  )
}
