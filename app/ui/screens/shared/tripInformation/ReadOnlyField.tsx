import { TitledBlock } from 'app/ui/components/TitledBlock'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'

interface ReadOnlyFieldProps {
  title: string
  value: string | null | undefined
}

/** Stands among a form's fields, with what others enter. */
export const ReadOnlyField = ({ title, value }: ReadOnlyFieldProps) => (
  <TitledBlock title={title} titleMarginBottom={3}>
    <TextInputWithIcon value={value ?? ''} placeholder="" editable={false} />
  </TitledBlock>
)
