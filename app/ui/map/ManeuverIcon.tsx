/*
 * Translates the navigation's name for a turn into an icon component and draws it as a square.
 * There are three outcomes: a known name gives its icon, an unknown name gives a generic one, and
 * null or a name listed with null gives nothing.
 */
import * as icons from 'app/ui/components/Icons'
import { Colors } from 'app/ui/theme'
import type { ComponentType } from 'react'

/**
 * The keys are plain strings, so the compiler doesn't notice a missing or misspelled name; it
 * shows up only as the generic icon. Null is a deliberate entry, meaning that the name is known
 * but has no picture.
 */
const iconsByTurn: Readonly<Record<string, ComponentType<icons.IconProps> | null>> = {
  turnIconNone: null,
  turnIconStraight: icons.ManeuverGoStraightIcon,
  turnIconTurnLeft: icons.ManeuverQuiteLeftIcon,
  turnIconTurnRight: icons.ManeuverQuiteRightIcon,
  turnIconSlightLeft: icons.ManeuverLightLeftIcon,
  turnIconSlightRight: icons.ManeuverLightRightIcon,
  turnIconSharpLeft: icons.ManeuverHeavyLeftIcon,
  turnIconSharpRight: icons.ManeuverHeavyRightIcon,
  turnIconLeftSideUTurn: icons.ManeuverUTurnLeftIcon,
  turnIconRightSideUTurn: icons.ManeuverUTurnRightIcon,
  turnIconWaypointFlag: icons.ManeuverHeadToIcon,
  turnIconStartPointFlag: icons.ManeuverStartIcon,
  turnIconEndPointFlag: icons.ManeuverEndIcon,
  turnIconIntermediateStopFlag: icons.ManeuverEndIcon,
  turnIconRoundaboutLeftSideStraight: icons.ManeuverLHRoundaboutStraight,
  turnIconRoundaboutLeftSideLeft: icons.ManeuverLHRoundaboutLeft,
  turnIconRoundaboutLeftSideRight: icons.ManeuverLHRoundaboutRight,
  turnIconRoundaboutLeftSideSlightLeft: icons.ManeuverLHRoundaboutSlightLeft,
  turnIconRoundaboutLeftSideSlightRight: icons.ManeuverLHRoundaboutSlightRight,
  turnIconRoundaboutLeftSideSharpLeft: icons.ManeuverLHRoundaboutHardLeft,
  turnIconRoundaboutLeftSideSharpRight: icons.ManeuverLHRoundaboutHardRight,
  turnIconRoundaboutLeftSideUTurn: icons.ManeuverLHRoundaboutUTurn,
  turnIconRoundaboutRightSideStraight: icons.ManeuverRoundaboutStraight,
  turnIconRoundaboutRightSideLeft: icons.ManeuverRoundaboutLeft,
  turnIconRoundaboutRightSideRight: icons.ManeuverRoundaboutRight,
  turnIconRoundaboutRightSideSlightLeft: icons.ManeuverRoundaboutSlightLeft,
  turnIconRoundaboutRightSideSlightRight: icons.ManeuverRoundaboutSlightRight,
  turnIconRoundaboutRightSideSharpLeft: icons.ManeuverRoundaboutHardLeft,
  turnIconRoundaboutRightSideSharpRight: icons.ManeuverRoundaboutHardRight,
  turnIconRoundaboutRightSideUTurn: icons.ManeuverRoundaboutUTurn,
  turnIconMergeLeft: icons.ManeuverEnterHighwayRightLaneIcon,
  turnIconMergeRight: icons.ManeuverEnterHighwayLeftLaneIcon,
  turnIconLeftSideOfframp: icons.ManeuverLeaveHighwayLeftLaneIcon,
  turnIconRightSideOfframp: icons.ManeuverLeaveHighwayRightLaneIcon,
}

interface ManeuverIconProps {
  /** The icon name that the navigation provides. Null if there is no turn. */
  turn: string | null
  /**
   * Used for both width and height.
   */
  size: number
  /**
   * Has no effect on a U-turn outside a roundabout.
   */
  tintColor?: string
}

/** Shows the picture of a turn as a square, or nothing if there is no turn. */
export function ManeuverIcon({ turn, size, tintColor = Colors.whiteColor }: ManeuverIconProps) {
  // Handles the missing name first, since the lookup and the string tests below need a string.
  if (turn === null) return null
  // Tests for the key and not for the value. With a fallback on null, turnIconNone would draw the
  // generic icon instead of nothing.
  const Icon = turn in iconsByTurn ? iconsByTurn[turn] : icons.ManeuverUndefinedIcon
  // A U-turn is shown as a warning sign, which keeps its own colors.
  const color = turn.endsWith('SideUTurn') && !turn.includes('Roundabout') ? undefined : tintColor
  // The color is undefined for turnIconLeftSideUTurn, so that icon isn't tinted. The name
  // turnIconRoundaboutLeftSideUTurn has the same ending, but it contains "Roundabout" and so keeps
  // the tint.
  return Icon ? <Icon width={size} height={size} tintColor={color} /> : null
}
