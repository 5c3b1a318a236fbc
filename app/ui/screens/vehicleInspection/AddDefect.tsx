/*
 * Shows a form with the remarks for one defect, filled with any notes it already has. The header's
 * ADD button and the keyboard's submit key both go through the same submit function, which reaches
 * the form by its name. Once the notes are valid, the save step puts the changed defect into the
 * working DVIR and then leaves through the callback.
 */
import type { InspectionRoutes } from 'app/actions/ui/routes'
import { updateDefectInWorkingDVIR } from 'app/actions/vehicleInspection'
import { Field, Form } from 'app/core/forms'
import { defectNotes, iOSfoldToAscii } from 'app/models/forms/validators'
import { backButton } from 'app/ui/components/headerButtons'
import { NavBarAddIcon } from 'app/ui/components/Icons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { FormErrors } from 'app/ui/forms/FormErrors'
import { MultilineTextInput } from 'app/ui/forms/MultilineTextInput'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch } from 'app/ui/hooks/store'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { Colors } from 'app/ui/theme'
import { vehicleIcon } from './icons'
import { ShownValue } from './ShownValue'

const FORM = 'defectForm'

interface AddDefectProps extends RouteParams<InspectionRoutes, 'AddDefect'> {
  onBack: () => unknown
  onAdd: () => unknown
}

/** Lets the driver describe what is wrong with a part. */
export function AddDefect({ defect, onBack, onAdd }: AddDefectProps) {
  const dispatch = useAppDispatch()
  const submit = useSubmit(FORM)
  const knownNotes = defect.notes ?? ''

  const save = ({ notes }: { notes: string }) => {
    // Skips the update if the notes are the same apart from outer spaces: with known notes " worn
    // " and submitted notes "worn", nothing is dispatched. The screen is left in both cases.
    if (notes !== knownNotes.trim()) dispatch(updateDefectInWorkingDVIR(defect.clone({ notes })))
    return onAdd()
  }

  return (
    <FormScreen
      header={{
        left: backButton(onBack),
        title: 'ADD DEFECT',
        right: { text: 'ADD', icon: <NavBarAddIcon />, color: Colors.goldColor, onPress: submit },
      }}
    >
      <ShownValue title="DEFECTIVE UNIT" value={defect.unit} icon={vehicleIcon} />
      <Form name={FORM} initialValues={{ notes: knownNotes }} onSubmit={save}>
        <TitledBlock title="REMARKS">
          <Field
            name="notes"
            component={MultilineTextInput}
            validate={validateNotes}
            normalize={iOSfoldToAscii}
            placeholder="Type Something"
            autoFocus
            autoCapitalize="sentences"
            onSubmitEditing={submit}
          />
        </TitledBlock>
        <FormErrors />
      </Form>
    </FormScreen>
  )
}

/**
 * Created once for the module, so the field gets the same array on every render. The component
 * reads it only when it renders, by which time this line has run.
 */
const validateNotes = [defectNotes()]
