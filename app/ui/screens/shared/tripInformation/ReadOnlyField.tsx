import { TitledBlock } from 'app/ui/components/TitledBlock'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'

interface ReadOnlyFieldProps {
  title: string
  value: string | null | undefined
}

/** Shows a value that the driver can't change, in the style of the form's fields. */
export const ReadOnlyField = ({ title, value }: ReadOnlyFieldProps) => (
  <TitledBlock title={title} titleMarginBottom={3}>
    <TextInputWithIcon value={value ?? ''} placeholder="" editable={false} />
  </TitledBlock>
)
