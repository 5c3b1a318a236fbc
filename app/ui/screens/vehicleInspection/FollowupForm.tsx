import { setSignature } from 'app/actions/signature'
import { signDVIRAsFollowupDriver } from 'app/actions/vehicleInspection'
import { Form } from 'app/core/forms'
import type { DVIR } from 'app/models/ModelRegistry'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch } from 'app/ui/hooks/store'
import { DriverSignature } from 'app/ui/screens/shared/signature/DriverSignature'
import { useDriverSignature } from 'app/ui/screens/shared/signature/useDriverSignature'
import { WideButton } from 'app/ui/screens/shared/WideButton'
import { noRemarks, type Remarks, RemarksField } from './RemarksField'

const FORM = 'finalDriverSignDVIRForm'

interface FollowupFormProps {
  dvir: DVIR
  onSignature: () => unknown
  onFinish: () => unknown
  onFailure: (error: unknown) => void
}

/** Lets the next driver of the truck accept the mechanic's review. */
export function FollowupForm({ dvir, onSignature, onFinish, onFailure }: FollowupFormProps) {
  const dispatch = useAppDispatch()
  const { signature } = useDriverSignature()
  const submit = useSubmit(FORM)

  const sign = async ({ notes }: Remarks) => {
    try {
      await dispatch(signDVIRAsFollowupDriver(dvir, { signatureData: signature!, notes }))
    } catch (error) {
      // Let the screen show the error. After a conflict, there may be nothing left to sign, so this
      // form would disappear together with its own prompt.
      return onFailure(error)
    }
    dispatch(setSignature(null))
    return onFinish()
  }

  return (
    <Form name={FORM} initialValues={noRemarks} onSubmit={sign}>
      <RemarksField title="FINAL DRIVER REMARKS" />
      <DriverSignature title="FINAL DRIVER'S SIGNATURE" onPress={onSignature} />
      <WideButton text="FINISH" disabled={signature === null} onPress={submit} />
    </Form>
  )
}
