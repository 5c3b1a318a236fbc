import type { FieldBinding } from 'app/core/forms'
import { getLogger } from 'app/core/logging'
import { Colors } from 'app/ui/theme'
import { type Ref, type RefObject, useImperativeHandle } from 'react'

/** Props that every form control accepts. */
export interface FieldControlProps {
  /** Provided by `Field`. If missing, the control isn't part of a form. */
  field?: FieldBinding
  errorColor?: string
  warningColor?: string
  ref?: Ref<FieldHandle>
}

export interface FieldHandle {
  focus(): void
}

/**
 * Returns the color that marks a touched field if it has an error or a warning, or if one is
 * `forced`.
 */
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

/**
 * Sets `ref` to a handle whose `focus` logs the message under the control's name and focuses the
 * target.
 */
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
