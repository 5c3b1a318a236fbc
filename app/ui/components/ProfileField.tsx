import { scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { FieldTitle } from './fields'
import { TitledBlock } from './TitledBlock'

export interface ProfileFieldProps {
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
