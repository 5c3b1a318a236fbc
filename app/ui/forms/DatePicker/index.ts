export { DatePicker, type DatePickerProps } from './DatePicker'
export type { DateMode } from './DateTimeChooser'
