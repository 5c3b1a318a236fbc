/*
 * Draws the platform's switch in the app's colors and size, bound to a form field, driven by
 * `value` and `onValueChange`, or both. A flip goes to the field first and then to the caller, and
 * the handle on `ref` lets the owner focus it.
 */
import { Colors, scaleFactor } from 'app/ui/theme'
import { useRef } from 'react'
import { Switch as PlatformSwitch, type SwitchProps as PlatformSwitchProps } from 'react-native'
import { type FieldControlProps, useFocusHandle } from './fields'

export type SwitchProps = PlatformSwitchProps & Pick<FieldControlProps, 'field' | 'ref'>

export function Switch({
  field,
  ref,
  value,
  onValueChange,
  disabled,
  style,
  ...props
}: SwitchProps) {
  const view = useRef<PlatformSwitch>(null)
  useFocusHandle(ref, 'Switch', 'focusing switch', view)
  const isDisabled = disabled || field?.submitting
  return (
    <PlatformSwitch
      {...colors}
      {...props}
      ref={view}
      value={Boolean(value || field?.value)}
      onValueChange={isOn => {
        field?.onChange(isOn)
        return onValueChange?.(isOn)
      }}
      disabled={isDisabled}
      style={[scaled, isDisabled && { opacity: 0.5 }, style]}
    />
  )
}

const colors = {
  trackColor: { false: Colors.mediumGrayColor, true: Colors.goldColor },
  thumbColor: Colors.whiteColor,
  // The browser's switch uses this prop for the thumb while it is on.
  activeThumbColor: Colors.whiteColor,
}

/**
 * A transform leaves the layout box at its old size, so margins make up the difference. At a
 * `scaleFactor` of 1.5 they are 10 and 6; at 1 they vanish.
 */
const scaled = {
  transform: [{ scale: scaleFactor }],
  marginHorizontal: 20 * (scaleFactor - 1),
  marginVertical: 12 * (scaleFactor - 1),
}
