/*
 * Draws the closed field and the dialog that a press opens. The value and the bounds, given as
 * texts or local times, are read with one `format`, which also writes the confirmed result. The
 * field itself only remembers whether the dialog is open; the unconfirmed choice lives in
 * DateTimeChooser. That component is mounted only while the dialog is open, so a cancelled choice
 * is forgotten and the next opening starts from the current value.
 */
import { formatPattern } from 'app/core/time/pattern'
import { Images } from 'app/ui/components/Images'
import { ModalProxy } from 'app/ui/components/Modal'
import { FieldTitle } from 'app/ui/components/TitledBlock'
import { TouchableWithoutFeedback } from 'app/ui/components/Touchables'
import { Colors, CommonStyles, scaleFactor, scaleValue } from 'app/ui/theme'
import { type ReactNode, use, useState } from 'react'
import {
  Image,
  type ImageSourcePropType,
  Keyboard,
  type StyleProp,
  StyleSheet,
  Text,
  type TextStyle,
  type ViewStyle,
} from 'react-native'
import { type DateMode, DateTimeChooser } from './DateTimeChooser'
import { type DateValue, getEmptyStart, readDate } from './dateValues'

export interface DatePickerProps {
  value?: DateValue
  /** Shown instead of the formatted value. */
  displayStr?: string
  /**
   * Receives the confirmed choice twice, as a text in `format` and as a local time. Cancelling
   * doesn't call it.
   */
  onDateChange: (text: string, date: Temporal.PlainDateTime) => void
  mode?: DateMode
  /** Format of the value, the bounds and the displayed text. */
  format?: string
  /**
   * If missing, it follows from `format`: 'h:mm A' contains an 'h' and gives a 12-hour clock,
   * 'HH:mm' gives a 24-hour clock.
   */
  is24Hour?: boolean
  placeholder?: string
  /**
   * Both bounds reach the calendar as plain dates, so they limit days and not the clock. Their
   * time of day matters for the start of an empty field.
   */
  minimumDate?: DateValue
  maximumDate?: DateValue
  /**
   * Time zone of the current time, with which an empty field opens. The phone's zone if missing.
   */
  timezone?: string
  disabled?: boolean
  hideText?: boolean
  iconSource?: ImageSourcePropType
  /**
   * Takes the place of the image from `iconSource`.
   */
  iconComponent?: ReactNode
  style?: StyleProp<ViewStyle>
  customStyles?: {
    dateInput?: StyleProp<ViewStyle>
    disabled?: StyleProp<ViewStyle>
    dateText?: StyleProp<TextStyle>
    placeholderText?: StyleProp<TextStyle>
    dateIcon?: object
  }
  confirmBtnText?: string
  cancelBtnText?: string
  onOpenModal?: () => void
  onCloseModal?: () => void
}

/**
 * Used if no `format` is given. Texts passed as value or bounds then need this form too.
 */
const formats = { date: 'YYYY-MM-DD', datetime: 'YYYY-MM-DD HH:mm', time: 'HH:mm' }

/** Shows a date or time. A press opens a calendar, a clock, or one after the other. */
export function DatePicker({
  value,
  displayStr,
  onDateChange,
  mode = 'date',
  format = formats[mode],
  is24Hour = !/[ha]/.test(format),
  placeholder = '',
  timezone,
  disabled = false,
  hideText = false,
  iconSource = Images.DateIcon,
  iconComponent,
  customStyles = {},
  onOpenModal,
  onCloseModal,
  ...props
}: DatePickerProps) {
  // Comes from the surrounding context and names the field for screen readers. Without it the
  // dialog is labelled with the placeholder or the text.
  const title = use(FieldTitle)
  const [isOpen, setOpen] = useState(false)
  const minimum = readDate(props.minimumDate, format)
  const maximum = readDate(props.maximumDate, format)
  const date = readDate(value, format)
  // `displayStr` wins even when it is empty, which then brings up the placeholder. A value that
  // can't be read with `format` is shown as it is rather than hidden.
  const text = displayStr ?? (date ? formatPattern(date, format) : String(value ?? ''))
  const isEmpty = text.trim() === ''

  // Serves the cancel button and the dialog's own close request. Confirming doesn't use it,
  // because there `onDateChange` has to come between closing and `onCloseModal`, so that the
  // latter runs after the new value was reported.
  const close = () => {
    setOpen(false)
    onCloseModal?.()
  }
  // A function, so that the current time is read while the dialog is open and not whenever the
  // closed field renders. The chooser keeps the first result, so a clock that moves on doesn't
  // change the choice.
  const start = () =>
    date ?? getEmptyStart(Temporal.Now.plainDateTimeISO(timezone), minimum, maximum)

  return (
    <>
      <TouchableWithoutFeedback
        aria-label={title && `${title}, ${isEmpty ? placeholder : text}`}
        aria-expanded={isOpen}
        disabled={disabled}
        onPress={() => {
          // Another field may still have the keyboard up, which would take room from the dialog.
          Keyboard.dismiss()
          setOpen(true)
          onOpenModal?.()
        }}
        style={[
          styles.frame,
          customStyles.dateInput,
          disabled && [CommonStyles.transparentBG, customStyles.disabled],
          props.style,
        ]}
      >
        <Text
          style={[
            styles.text,
            isEmpty ? [styles.placeholder, customStyles.placeholderText] : [customStyles.dateText],
          ]}
        >
          {!hideText && (isEmpty ? placeholder : text)}
        </Text>
        {iconComponent ?? (
          <Image source={iconSource} style={[styles.icon, customStyles.dateIcon]} />
        )}
      </TouchableWithoutFeedback>
      <ModalProxy
        visible={isOpen}
        onRequestClose={close}
        maxWidth={360 * scaleFactor}
        style={styles.area}
        contentStyle={styles.dialog}
        aria-label={title || placeholder || text}
      >
        {isOpen && (
          <DateTimeChooser
            mode={mode}
            start={start()}
            is24Hour={is24Hour}
            minimum={minimum?.toPlainDate()}
            maximum={maximum?.toPlainDate()}
            confirmText={props.confirmBtnText ?? 'CONFIRM'}
            cancelText={props.cancelBtnText ?? 'CANCEL'}
            onCancel={close}
            onConfirm={picked => {
              setOpen(false)
              onDateChange(formatPattern(picked, format), picked)
              onCloseModal?.()
            }}
          />
        )}
      </ModalProxy>
    </>
  )
}

const styles = StyleSheet.create({
  frame: {
    ...CommonStyles.textInputViewStyle,
    minHeight: scaleValue(56),
    borderWidth: 1,
    justifyContent: 'space-between',
  },
  text: { ...CommonStyles.textInputTextStyle },
  placeholder: { color: Colors.textInputColors.placeholderText },
  icon: { width: 32, height: 32, tintColor: Colors.offWhiteColor },
  area: { margin: 8 * scaleFactor },
  dialog: { paddingHorizontal: 8 * scaleFactor },
})
