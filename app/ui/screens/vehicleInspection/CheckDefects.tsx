/*
 * Shows the truck and each trailer of the working DVIR with their defects, and lets the driver add
 * or remove defects and trailers. Adding a defect leaves for another screen through a callback
 * that gets the unit's number. Removals go through a shared hook, whose undo bar is shown below
 * the form. Continuing first deals with a trailer number left in the open form.
 */
import {
  removeDefectFromWorkingDVIR,
  removeTrailerFromWorkingDVIR,
} from 'app/actions/vehicleInspection'
import { type DVIRDefect, getDefectsOf } from 'app/models/vehicleInspection/DVIRParts'
import { cancelButton, continueButton } from 'app/ui/components/headerButtons'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { useRef } from 'react'
import { type ScrollView, Text } from 'react-native'
import { AddTrailer, useTypedTrailer } from './AddTrailer'
import { DVIRDefectsBlock } from './DVIRDefectsBlock'
import { InspectionProgress } from './InspectionProgress'
import { useRemoval } from './useRemoval'
import { useWorkingDVIR } from './useWorkingDVIR'

interface CheckDefectsProps {
  onCancel: () => unknown
  onContinue: () => unknown
  onVehicle: (vehicleNumber: string) => unknown
  onTrailer: (trailerNumber: string) => unknown
}

/** Lets the driver report the defects of the truck and its trailers. */
export function CheckDefects({ onCancel, onContinue, onVehicle, onTrailer }: CheckDefectsProps) {
  const { vehicle, trailers = [], defects } = useWorkingDVIR()
  // The working DVIR may lack a vehicle. The block and the callback then get an empty number.
  const powerUnitNumber = vehicle?.cmvPowerUnitNumber ?? ''
  const scroll = useRef<ScrollView>(null)
  // Defects and trailers share this one hook, so both kinds of removal are undone from the same
  // bar. The first argument names what was removed, such as "Trailer 53-201".
  const { remove, undo } = useRemoval()
  const removeDefect = (defect: DVIRDefect) =>
    remove(`${defect.unit}`, removeDefectFromWorkingDVIR(defect))
  const addTypedTrailer = useTypedTrailer(trailers)
  const proceed = async () => {
    // The await matters: the typed trailer has to be dealt with before the screen is left. If its
    // number is invalid, the result is false and the driver stays here, where the form is.
    if (await addTypedTrailer()) onContinue()
  }

  return (
    <FormScreen
      header={{
        left: cancelButton(onCancel),
        title: 'CHECK VEHICLE\nFOR DEFECTS',
        right: continueButton(proceed),
      }}
      bodyRef={scroll}
      below={undo}
    >
      <InspectionProgress step={3} />
      <Text style={screenStyles.text}>
        We have already added some of the information you need for your DVIR, please double check
        these inputs because they will show up on your official report.
      </Text>
      <DVIRDefectsBlock
        unitNumber={powerUnitNumber}
        defects={getDefectsOf(defects, null)}
        onRemove={removeDefect}
        onAdd={() => onVehicle(powerUnitNumber)}
      />
      {trailers.map(({ unitNumber }) => (
        <DVIRDefectsBlock
          key={unitNumber}
          isTrailer
          unitNumber={unitNumber}
          defects={getDefectsOf(defects, unitNumber)}
          onRemove={removeDefect}
          onAdd={() => onTrailer(unitNumber)}
          onRemoveTrailer={() =>
            remove(`Trailer ${unitNumber}`, removeTrailerFromWorkingDVIR(unitNumber))
          }
        />
      ))}
      <AddTrailer trailers={trailers} onOpen={() => scroll.current?.scrollToEnd()} />
    </FormScreen>
  )
}
