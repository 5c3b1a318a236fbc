import { Field } from 'app/core/forms'
import { FieldTitle, TitledBlock } from 'app/ui/components/TitledBlock'
import type { FieldControlProps } from 'app/ui/forms/fields'
import { PickerWithIcon, type PickerWithIconProps } from 'app/ui/forms/PickerWithIcon'
import { TextInputWithIcon, type TextInputWithIconProps } from 'app/ui/forms/TextInputWithIcon'
import { scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'

interface ProfileFieldProps {
  title: string
  /** Without it only a screen reader gets the title; the field's placeholder tells the others. */
  showTitle: boolean
  children: ReactNode
}

/** Room for one control in the forms of driver, carrier and rules. */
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

/** The same with a text of one line. */
export const ProfileTextField = ({
  title,
  showTitle,
  ...field
}: ControlProps<TextInputWithIconProps>) => (
  <ProfileField title={title} showTitle={showTitle}>
    <Field component={TextInputWithIcon} {...field} />
  </ProfileField>
)

/** The same with a choice from a list. */
export const ProfilePicker = ({
  title,
  showTitle,
  ...field
}: ControlProps<PickerWithIconProps>) => (
  <ProfileField title={title} showTitle={showTitle}>
    <Field component={PickerWithIcon} {...field} />
  </ProfileField>
)
