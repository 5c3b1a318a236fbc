/*
 * Provides the remarks input with its start value and type, so that the mechanic's form and the
 * follow-up driver's form collect remarks in the same way.
 */
import { Field } from 'app/core/forms'
import { iOSfoldToAscii, optionalNotes } from 'app/models/forms/validators'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { FormErrors } from 'app/ui/forms/FormErrors'
import { MultilineTextInput } from 'app/ui/forms/MultilineTextInput'

/** Shows the field for a signer's remarks. In the form, they are called `notes`. */
export const RemarksField = ({ title }: { title: string }) => (
  <>
    <TitledBlock title={title}>
      <Field
        name="notes"
        component={MultilineTextInput}
        validate={validateNotes}
        normalize={iOSfoldToAscii}
        placeholder="Type something here..."
        autoCapitalize="sentences"
      />
    </TitledBlock>
    <FormErrors />
  </>
)

export interface Remarks {
  notes: string
}

export const noRemarks: Remarks = { notes: '' }

/**
 * Created once, so that Field gets the same array of validators on each render.
 */
const validateNotes = [optionalNotes('Remarks', 500)]
