import { formatPattern, parsePattern } from 'app/core/time/pattern'
import { Colors } from 'app/ui/theme'
import { StyleSheet } from 'react-native'
import { type DateMode, DatePicker, type DatePickerProps } from './DatePicker'
import { type FieldControlProps, getMarkColor } from './fields'

type DateTimeValue = string | Temporal.Instant | null

export interface DateTimeInputProps
  extends Omit<FieldControlProps, 'ref'>,
    Omit<DatePickerProps, 'mode' | 'value' | 'format' | 'displayStr' | 'onDateChange'> {
  mode: DateMode
  /** Overrides the field's value, unless it is empty. */
  value?: DateTimeValue
  onChange?: (value: DateTimeValue, date: Temporal.PlainDateTime) => void
  valueFormat?: string
  displayFormat?: string
  /** Time zone of the value. Dates without a time don't need it. */
  timezone?: string
  /** Outputs instants instead of texts, in modes that include a time. */
  outputInstant?: boolean
  /** Marks the field, once touched, even if it has no error or warning of its own. */
  errorMode?: 'error' | 'warning'
  changeStyleIfDisabled?: boolean
}

const displayFormats = {
  date: 'dddd, MMMM D, YYYY',
  time: 'h:mm:00 A',
  datetime: 'h:mm A MMM D, YYYY',
}
const valueFormats = { date: 'YYYY-MM-DD', time: 'HH:mm:ss', datetime: 'YYYY-MM-DD HH:mm:ss' }

/** Shows a form field for a date, a time or both. */
export function DateTimeInput({
  field,
  mode,
  value = null,
  onChange,
  valueFormat,
  displayFormat,
  timezone,
  outputInstant = false,
  errorMode,
  errorColor,
  warningColor = Colors.warningTextColor,
  changeStyleIfDisabled = true,
  customStyles = {},
  disabled = false,
  is24Hour = false,
  ...pickerProps
}: DateTimeInputProps) {
  const isDisabled = disabled || field?.submitting === true
  const zone = timezone ?? (outputInstant ? Temporal.Now.timeZoneId() : 'UTC')
  const format = valueFormat ?? `${valueFormats[mode]}${mode === 'datetime' && timezone ? 'Z' : ''}`
  const markColor = getMarkColor({ field, errorColor, warningColor }, errorMode)

  const current = value || (field?.value as DateTimeValue | undefined) || ''
  const time =
    current instanceof Temporal.Instant
      ? current.toZonedDateTimeISO(zone)
      : parsePattern(String(current), format, zone)
  const getDisplayed = () => {
    // If the text can't be parsed, show it as it is.
    if (!time) return String(current)
    if (displayFormat) return formatPattern(time, displayFormat)
    return formatPattern(time, isDisabled && mode === 'time' ? 'hh:mm:ss A' : displayFormats[mode])
  }

  return (
    <DatePicker
      {...pickerProps}
      is24Hour={is24Hour}
      mode={mode}
      timezone={timezone}
      disabled={isDisabled}
      value={time?.toPlainDateTime()}
      displayStr={getDisplayed()}
      onDateChange={(_text, date) => {
        const picked = date.toZonedDateTime(zone)
        const newValue =
          outputInstant && mode !== 'date' ? picked.toInstant() : formatPattern(picked, format)
        field?.onChange(newValue)
        onChange?.(newValue, date)
      }}
      customStyles={{
        ...customStyles,
        dateInput: [customStyles.dateInput, markColor && { borderColor: markColor }],
        disabled: [!changeStyleIfDisabled && styles.unchanged, customStyles.disabled],
      }}
    />
  )
}

const styles = StyleSheet.create({
  unchanged: { backgroundColor: Colors.textInputColors.background },
})
