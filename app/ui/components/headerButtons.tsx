import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors } from 'app/ui/theme'
import {
  IconWithNotificationBadge,
  NavBarBackIcon,
  NavBarCancelIcon,
  NavBarCheckIcon,
  NavBarContinueIcon,
  NavBarMenuIcon,
} from './Icons'
import type { NavHeaderButtonProps } from './NavHeader'

/** Opens the side menu. For the left side of the header on a stack's first screen. */
export const menuButton = (onPress: PressAction, showBadge = false): NavHeaderButtonProps => ({
  text: 'MENU',
  icon: (
    <IconWithNotificationBadge
      icon={<NavBarMenuIcon tintColor={Colors.whiteColor} />}
      showBadge={showBadge}
    />
  ),
  color: Colors.whiteColor,
  onPress,
})

/** Goes back to the previous screen. For the left side of the header. */
export const backButton = (onPress: PressAction): NavHeaderButtonProps => ({
  text: 'BACK',
  icon: <NavBarBackIcon />,
  color: Colors.whiteColor,
  onPress,
})

/** Leaves the screen without completing its task. For the left side of the header. */
export const cancelButton = (onPress: PressAction): NavHeaderButtonProps => ({
  text: 'CANCEL',
  icon: <NavBarCancelIcon />,
  color: Colors.whiteColor,
  onPress,
})

/** Completes the screen's task. For the right side of the header. */
export const doneButton = (
  text: string,
  onPress: PressAction,
  { disabled = false } = {},
): NavHeaderButtonProps => ({
  text,
  icon: <NavBarCheckIcon />,
  color: Colors.goldColor,
  // 0 makes the button as wide as its text.
  width: text.length > 6 ? 0 : undefined,
  onPress,
  disabled,
})

/** Saves this step and opens the next one. For the right side of the header. */
export const continueButton = (
  onPress: PressAction,
  { disabled = false } = {},
): NavHeaderButtonProps => ({
  text: 'CONTINUE',
  icon: <NavBarContinueIcon />,
  color: Colors.goldColor,
  width: 0,
  onPress,
  disabled,
})
