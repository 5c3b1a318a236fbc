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

/** At the left of a stack's first screen: opens the side menu. */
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

/** At the left: leads to the screen before. */
export const backButton = (onPress: PressAction): NavHeaderButtonProps => ({
  text: 'BACK',
  icon: <NavBarBackIcon />,
  color: Colors.whiteColor,
  onPress,
})

/** At the left: leaves without doing what the screen is for. */
export const cancelButton = (onPress: PressAction): NavHeaderButtonProps => ({
  text: 'CANCEL',
  icon: <NavBarCancelIcon />,
  color: Colors.whiteColor,
  onPress,
})

/** At the right: does what the screen is for. */
export const doneButton = (
  text: string,
  onPress: PressAction,
  { disabled = false } = {},
): NavHeaderButtonProps => ({
  text,
  icon: <NavBarCheckIcon />,
  color: Colors.goldColor,
  // As wide as its text.
  width: text.length > 6 ? 0 : undefined,
  onPress,
  disabled,
})

/** At the right: saves this step and leads to the next. */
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
