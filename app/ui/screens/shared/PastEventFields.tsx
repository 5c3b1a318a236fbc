/*
 * Renders the location and notes fields of a form, followed by that form's errors. It holds no
 * values itself: the fields are registered by name, so it has to be rendered inside a form that
 * uses `startLocation` and `notes`. The enclosing screen owns the scroll view and lends its ref,
 * which lets the location field lead the driver on to the notes.
 */
import { Field } from 'app/core/forms'
import { geoLocation, iOSfoldToAscii, notes } from 'app/models/forms/validators'
import { MapMarkerIcon } from 'app/ui/components/Icons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { FormErrors } from 'app/ui/forms/FormErrors'
import type { FieldHandle } from 'app/ui/forms/fields'
import { MultilineTextInput } from 'app/ui/forms/MultilineTextInput'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { type RefObject, useRef } from 'react'
import type { ScrollView } from 'react-native'

interface PastEventFieldsProps {
  /**
   * Applies to both fields. The errors below them are shown either way.
   */
  editable?: boolean
  /** Called when the prompt of a failed submission is closed. */
  onErrorClosed?: (error: unknown) => unknown
  /** The scroll view that contains the fields. */
  scroll: RefObject<ScrollView | null>
}

/** Asks where a past event took place, and why it is only entered now. */
export function PastEventFields({ editable = true, onErrorClosed, scroll }: PastEventFieldsProps) {
  const notesField = useRef<FieldHandle>(null)
  return (
    <>
      <TitledBlock title="LOCATION">
        <Field
          name="startLocation"
          component={TextInputWithIcon}
          validate={validateLocation}
          normalize={iOSfoldToAscii}
          placeholder="Enter Your Location"
          autoCapitalize="words"
          icon={<MapMarkerIcon />}
          returnKeyType="next"
          editable={editable}
          onSubmitEditing={() => {
            // The "next" key moves on to the notes instead of submitting the form. Both refs are
            // null until their components are mounted, hence the optional calls.
            notesField.current?.focus()
            scroll.current?.scrollToEnd()
          }}
        />
      </TitledBlock>
      <TitledBlock title="NOTES">
        <Field
          name="notes"
          component={MultilineTextInput}
          ref={notesField}
          validate={validateNotes}
          normalize={iOSfoldToAscii}
          placeholder="Type something here..."
          editable={editable}
          changeStyleIfDisabled
        />
      </TitledBlock>
      <FormErrors onPress={onErrorClosed} />
    </>
  )
}

/**
 * Created once for the module, so the fields get the same arrays on every render.
 */
const validateLocation = [geoLocation()]
const validateNotes = [notes()]
