import { Button, type ButtonProps } from 'app/ui/components/Button'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet } from 'react-native'

export interface WideButtonProps extends ButtonProps {
  /** True for actions other than the screen's main one. */
  isOutlined?: boolean
}

/**
 * Shows a button as wide as a form, and tall enough to hit with cold fingers. Dimmed while
 * disabled.
 */
export const WideButton = ({ isOutlined = false, viewStyle, ...props }: WideButtonProps) => (
  <Button
    width={0}
    height={48 * scaleFactor}
    fontSize={Scaling.fontSizes.normalText}
    textStyle={CommonStyles.sansBold}
    {...(isOutlined && { bgColor: Colors.backgroundColor, textColor: Colors.goldColor })}
    viewStyle={[isOutlined && styles.outlined, viewStyle, props.disabled && styles.dimmed]}
    {...props}
  />
)

const styles = StyleSheet.create({
  outlined: { borderWidth: 1.5 * scaleFactor, borderColor: Colors.goldColor },
  dimmed: { opacity: 0.35 },
})
