import { Field } from 'app/core/forms'
import { FieldTitle, TitledBlock } from 'app/ui/components/TitledBlock'
import type { FieldControlProps } from 'app/ui/forms/fields'
import { PickerWithIcon, type PickerWithIconProps } from 'app/ui/forms/PickerWithIcon'
import { TextInputWithIcon, type TextInputWithIconProps } from 'app/ui/forms/TextInputWithIcon'
import { scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'

interface ProfileFieldProps {
  title: string
  /**
   * If false, only screen readers get the title. The field's placeholder shows it to everyone else.
   */
  showTitle: boolean
  children: ReactNode
}

/** Holds one control in the forms for driver, carrier and rules. */
export function ProfileField({ title, showTitle, children }: ProfileFieldProps) {
  return (
    <TitledBlock
      title={showTitle ? title : undefined}
      titleMarginLeft={10 * scaleFactor}
      titleMarginTop={6 * scaleFactor}
      titleMarginBottom={3 * scaleFactor}
    >
      <FieldTitle value={title}>{children}</FieldTitle>
    </TitledBlock>
  )
}

type ControlProps<Props extends FieldControlProps> = Omit<ProfileFieldProps, 'children'> &
  Omit<Parameters<typeof Field<Props>>[0], 'component'>

/** Shows a text field with one line in a `ProfileField`. */
export const ProfileTextField = ({
  title,
  showTitle,
  ...field
}: ControlProps<TextInputWithIconProps>) => (
  <ProfileField title={title} showTitle={showTitle}>
    <Field component={TextInputWithIcon} {...field} />
  </ProfileField>
)

/** Shows a list to choose from in a `ProfileField`. */
export const ProfilePicker = ({
  title,
  showTitle,
  ...field
}: ControlProps<PickerWithIconProps>) => (
  <ProfileField title={title} showTitle={showTitle}>
    <Field component={PickerWithIcon} {...field} />
  </ProfileField>
)
