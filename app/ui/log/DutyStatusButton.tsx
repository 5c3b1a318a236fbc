/*
 * Draws one duty status as a hexagonal radio button. The caller owns the selection: the component
 * keeps no state, shows what its props say and hands `onPress` on. A status gets its own color
 * from `colorsByDutyStatus` when it is selected or highlighted, at half strength if only
 * highlighted, and the unselected color otherwise.
 */
import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { HexagonButton } from 'app/ui/components/HexagonButton'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, Scaling } from 'app/ui/theme'
import { View } from 'react-native'

export interface DutyStatusButtonProps {
  statusType: DutyStatus
  selected: boolean
  /** Marks the status without choosing it. */
  highlighted?: boolean
  disabled?: boolean
  /**
   * Blocks presses on the selected status without fading it, unlike `disabled`. Pass false if
   * pressing the current status again has to call `onPress`.
   */
  disableWhenSelected?: boolean
  width: number
  onPress?: PressAction
}

const { dutyStatusColors } = Colors

/**
 * The `Record` type makes a status without a color a type error. Yard moves share the on-duty
 * color and personal conveyance the off-duty color.
 */
export const colorsByDutyStatus: Readonly<Record<DutyStatus, string>> = {
  [DutyStatus.Driving]: dutyStatusColors.drivingNormal,
  [DutyStatus.OnDuty]: dutyStatusColors.onDuty,
  [DutyStatus.YardMove]: dutyStatusColors.onDuty,
  [DutyStatus.OffDuty]: dutyStatusColors.offDuty,
  [DutyStatus.PersonalConveyance]: dutyStatusColors.offDuty,
  [DutyStatus.SleeperBerth]: dutyStatusColors.sleeperBerth,
  [DutyStatus.Invalid]: dutyStatusColors.unselected,
}

/** Shows one duty status as a hexagon, in the color of that status. */
export function DutyStatusButton({
  statusType,
  selected,
  highlighted = false,
  disabled = false,
  disableWhenSelected = true,
  width,
  onPress,
}: DutyStatusButtonProps) {
  // This name gets a smaller share of the width: at a width of 200, 22 instead of 24, unless the
  // theme's size is larger.
  const isLong = statusType === DutyStatus.PersonalConveyance
  const { smallerText10, smallerText } = Scaling.fontSizes
  return (
    <View style={{ opacity: disabled ? 0.25 : 1 }}>
      <HexagonButton
        role="radio"
        aria-checked={selected}
        width={width}
        bgColor={
          selected || highlighted ? colorsByDutyStatus[statusType] : dutyStatusColors.unselected
        }
        bgOpacity={highlighted && !selected && !disabled ? 0.5 : 1}
        text={DutyStatus._toString(statusType)}
        textStyle={{
          ...CommonStyles.sansExtrabold,
          color: selected ? dutyStatusColors.selectedText : dutyStatusColors.unselectedText,
          paddingHorizontal: width * 0.07,
          // Large buttons get larger text, which can be read from farther away.
          fontSize: Math.max(isLong ? smallerText10 : smallerText, width * (isLong ? 0.11 : 0.12)),
        }}
        onPress={onPress}
        disabled={disabled || (selected && disableWhenSelected)}
      />
    </View>
  )
}
