import type { FieldBinding } from 'app/core/forms'
import { getLogger } from 'app/core/logging'
import { Colors } from 'app/ui/theme'
import { type Ref, type RefObject, useImperativeHandle } from 'react'

/** What every control of a form takes. */
export interface FieldControlProps {
  /** Given by `Field`; without it the control stands alone. */
  field?: FieldBinding
  errorColor?: string
  warningColor?: string
  ref?: Ref<FieldHandle>
}

export interface FieldHandle {
  focus(): void
}

/** The colour that marks a touched field with an error or a warning, or with one that is `forced`. */
export function getMarkColor(
  {
    field,
    errorColor = Colors.errorTextColor,
    warningColor = Colors.yellowColor,
  }: FieldControlProps,
  forced?: 'error' | 'warning',
) {
  if (!field?.touched) return undefined
  if (field.error || forced === 'error') return errorColor
  return field.warning || forced === 'warning' ? warningColor : undefined
}

/** Gives the control's owner a `focus` that says in the log, under the control's name, what it does. */
export function useFocusHandle(
  ref: Ref<FieldHandle> | undefined,
  control: string,
  message: string,
  target?: RefObject<{ focus(): void } | null>,
) {
  useImperativeHandle(
    ref,
    () => ({
      focus() {
        getLogger(`app.ui.components.${control}`).trace(message)
        target?.current?.focus()
      },
    }),
    [control, message, target],
  )
}
