/*
 * Collects the reason why the vehicle may be driven, remarks and a signature from the reviewer,
 * and sends them with signDVIRAsMechanic. The signature comes in through the store, so it is
 * cleared on opening, on cancelling and after success. The header button stays disabled until
 * report, reason and signature are there, and sign relies on that.
 */
import { setSignature } from 'app/actions/signature'
import type { InspectionRoutes } from 'app/actions/ui/routes'
import { signDVIRAsMechanic } from 'app/actions/vehicleInspection'
import { Form } from 'app/core/forms'
import { matchDVIR } from 'app/models/vehicleInspection/dvirLists'
import type { State } from 'app/types'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { signatureIcon } from 'app/ui/screens/shared/signature/DriverSignature'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { SwitchRow } from 'app/ui/screens/shared/tripInformation'
import { WideButton } from 'app/ui/screens/shared/WideButton'
import { CommonStyles, scaleFactor } from 'app/ui/theme'
import { useEffect, useState } from 'react'
import { Text } from 'react-native'
import { useStore } from 'react-redux'
import { noRemarks, type Remarks, RemarksField } from './RemarksField'
import { ReportedDefects } from './ReportedDefects'
import { resolutionTexts } from './resolutionTexts'

/**
 * Form and useSubmit must share this name, because the FINISH button sits in the header, outside
 * the form.
 */
const FORM = 'mechanicSignDVIRForm'

interface MechanicSignDVIRProps extends RouteParams<InspectionRoutes, 'MechanicSignDVIR'> {
  onCancel: () => unknown
  onFinish: () => unknown
  onSignature: () => unknown
}

/** Lets a mechanic or the carrier's staff confirm on the driver's phone that the truck is safe. */
export function MechanicSignDVIR({
  DVIRRemoteId,
  DVIRId,
  onCancel,
  onFinish,
  onSignature,
}: MechanicSignDVIRProps) {
  const store = useStore<State>()
  const dispatch = useAppDispatch()
  const drawn = useAppSelector(state => state.wizard.signature)
  // Keep the report that is shown here. The signature only covers what the signer saw.
  const [dvir] = useState(() =>
    store
      .getState()
      .wizard.vehicleInspection?.DVIRScrollList.find(dvir => matchDVIR(dvir, DVIRRemoteId, DVIRId)),
  )
  // null means that nothing is chosen yet, true that the defects were corrected, false that the
  // vehicle is safe for the other reason. Both switches write this one value: turning on the
  // second gives !true, so false; turning it off again gives true, which turns on the first. After
  // the first touch, exactly one is on.
  const [defectsCorrected, setCorrected] = useState<boolean | null>(null)
  const submit = useSubmit(FORM)
  // Turns a missing drawing into null, the one value that the checks below look for.
  const signatureData = drawn?.signature ?? null

  // This must not run again when the reviewer comes back from drawing, or the new signature would
  // be lost. As dispatch is stable, it runs on mount.
  useEffect(() => {
    // The driver may have drawn a signature before handing over the phone.
    dispatch(setSignature(null))
  }, [dispatch])

  // Without the clearing, the reviewer's signature would stay in the store after this screen is
  // left.
  const cancel = () => {
    dispatch(setSignature(null))
    return onCancel()
  }
  const sign = async ({ notes }: Remarks) => {
    // The non-null assertions here and below hold because submit is only given to the FINISH
    // button, which is disabled while one of the values is missing.
    const { firstName, lastName } = drawn!
    await dispatch(
      signDVIRAsMechanic(dvir!, {
        firstName,
        lastName,
        notes,
        signatureData: signatureData!,
        defectsCorrected: defectsCorrected!,
      }),
    )
    // Reached only on success. If the dispatch rejects, signature and screen stay, so nothing has
    // to be drawn again.
    dispatch(setSignature(null))
    return onFinish()
  }

  return (
    <FormScreen
      header={{
        left: cancelButton(cancel),
        title: 'SUPPORT/MECHANIC\nREVIEW MODE',
        right: doneButton('FINISH', submit, {
          disabled: !dvir || signatureData === null || defectsCorrected === null,
        }),
      }}
    >
      <Text style={screenStyles.text}>
        Please review the following reported defects and sign if it is safe to operate this vehicle
      </Text>
      <ReportedDefects
        powerUnitNumber={dvir?.vehicle.powerUnitNumber}
        trailers={dvir?.trailers}
        defects={dvir?.defects}
      />
      <Text style={[screenStyles.text, CommonStyles.sansBold]}>
        I am confirming that this vehicle is safe for operation because:
      </Text>
      <SwitchRow
        title={resolutionTexts.corrected}
        value={defectsCorrected === true}
        onValueChange={setCorrected}
      />
      <SwitchRow
        title={resolutionTexts.safe}
        value={defectsCorrected === false}
        onValueChange={isSafe => setCorrected(!isSafe)}
      />
      <Form name={FORM} initialValues={noRemarks} onSubmit={sign}>
        <RemarksField title="SUPPORT OR MECHANIC REMARKS" />
      </Form>
      <TitledBlock title="MECHANIC OR SUPPORT STAFF SIGNATURE" titleMarginBottom={4 * scaleFactor}>
        <WideButton
          isOutlined
          text={signatureData === null ? 'ADD A SIGNATURE' : 'SIGNATURE ADDED'}
          rightIcon={signatureIcon}
          onPress={onSignature}
        />
      </TitledBlock>
    </FormScreen>
  )
}
