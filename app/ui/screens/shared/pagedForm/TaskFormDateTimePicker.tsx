/*
 * Shows the date or time control for one template field and turns the template's attributes into
 * settings for the shared input. The mode decides the default display format, while the time zone
 * comes from another form field when the template names one. The input writes the picked value to
 * the field, and report then passes it on to the surrounding paged form.
 */
import { FormContext, useFormValue } from 'app/core/forms'
import { getPhoneZone, isTimeZone } from 'app/core/time/zone'
import type { FormElement } from 'app/models/forms/TripWorkflowForm'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { DateTimeInput } from 'app/ui/forms/DateTimeInput'
import { Colors, scaleFactor } from 'app/ui/theme'
import { use } from 'react'
import { PagedFormContext } from './PagedFormContext'
import { controlStyles } from './styles'
import { useTaskFormField } from './TaskFormField'
import { pickWord } from './templateValues'

interface TaskFormDateTimePickerProps {
  attributes: FormElement<'DateTimePicker'>['attributes']
}

export function TaskFormDateTimePicker({ attributes }: TaskFormDateTimePickerProps) {
  const { name, placeholder, displayFormat, timezoneFromField } = attributes
  const { field, isLocked, report } = useTaskFormField(attributes)
  const isInstant = use(PagedFormContext).fieldTypes.get(name) === 'datetime'
  // Hooks must run on each render, so a template without a zone field passes an empty name instead
  // of skipping the call.
  const zone = useFormValue(use(FormContext)!.name, timezoneFromField ?? '')
  const mode = pickWord(attributes.mode, ['date', 'datetime'], 'time')
  const is24Hour = attributes.is24Hour ?? false
  // The keys must match the modes, because formats[mode] is the fallback when the template gives
  // no displayFormat. For example, mode 'time' with is24Hour unset shows 'h:mma'.
  const formats = {
    time: is24Hour ? 'HH:mm' : 'h:mma',
    date: 'MMMM D, YYYY',
    datetime: 'h:mm A MMM D, YYYY',
  }
  return (
    <DateTimeInput
      field={field as never}
      mode={mode}
      is24Hour={is24Hour}
      displayFormat={displayFormat ?? formats[mode]}
      // Instants use the phone's time zone if the form specifies no other.
      timezone={isTimeZone(zone) ? zone : isInstant ? getPhoneZone() : undefined}
      placeholder={placeholder ?? ''}
      disabled={isLocked}
      onChange={report}
      confirmBtnText="Confirm"
      cancelBtnText="Cancel"
      iconComponent={
        <FontAwesomeIcon name="clock-o" size={20 * scaleFactor} color={Colors.offWhiteColor} />
      }
      customStyles={{ dateInput: controlStyles.control }}
    />
  )
}
