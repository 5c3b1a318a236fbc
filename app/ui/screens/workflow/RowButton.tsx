import { Button, type ButtonProps } from 'app/ui/components/Button'
import { Scaling, scaleFactor } from 'app/ui/theme'

/** Shows a button at the end of a row, next to a task or a drive. */
export const RowButton = (props: ButtonProps) => (
  <Button
    height={44 * scaleFactor}
    borderRadius={6 * scaleFactor}
    fontSize={Scaling.fontSizes.smallText}
    {...props}
  />
)
