/*
 * Builds the app's icon components from image sources and glyph names. Small factories at the end
 * each pick a standard box from the theme and return a component that remembers its source and
 * that box, and a `width` or `height` given at render time replaces only its own side of the box.
 * The factories are function declarations, so the constants above them can call them while the
 * module loads. Two helpers work on finished elements instead: one sets a new color, the other
 * adds a dot.
 */
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { type ComponentProps, type ComponentType, cloneElement, type ReactElement } from 'react'
import { Image, type ImageSourcePropType, type ImageStyle, View } from 'react-native'
import { FontAwesomeIcon, type GlyphIconProps, IonIcon, SimpleLineIcon } from './GlyphIcons'
import { Images } from './Images'

/** Props of every icon here. Image icons use `tintColor`, glyph icons use `color`. */
export interface IconProps {
  /**
   * Without it, an image keeps the colors it was drawn with.
   */
  tintColor?: string
  color?: string
  /** 0 means the standard size. */
  width?: number
  /**
   * Each side counts on its own. A 24 by 24 icon that only gets `width={40}` becomes 40 by 24.
   */
  height?: number
}

/**
 * An element rather than a component, because `recolorIcon` changes the props of an icon that its
 * caller has already created.
 */
export type IconElement = ReactElement<IconProps>

/**
 * Both offsets default to values that depend on `badgeSize`, so that a larger dot grows around the
 * same center.
 */
export interface IconWithNotificationBadgeProps {
  /**
   * Can be any element, because it is only placed beside the dot and gets no props from here.
   */
  icon: ReactElement
  showBadge?: boolean
  /**
   * The diameter. Half of it is the corner radius, which makes the square a circle.
   */
  badgeSize?: number
  badgeColor?: string
  /**
   * Distance from the top of the icon to the top of the dot. With a `scaleFactor` of 1, a dot of 6
   * gets 6 - 3 = 3 and a dot of 10 gets 6 - 5 = 1, so the center stays 6 below the top.
   */
  badgeTopOffset?: number
  /**
   * Distance from the right edge of the icon to that of the dot. With a `scaleFactor` of 1 and a
   * dot of 6 this is 2 - 3 = -1, so the dot sticks out by 1.
   */
  badgeRightOffset?: number
}

/**
 * Has to stand above the icons, because `navBarTextIcon` looks up its family as soon as it is
 * called. A `const` further down would not be initialized yet, and loading the module would throw.
 */
const glyphFamilies = {
  FontAwesome: FontAwesomeIcon,
  SimpleLineIcons: SimpleLineIcon,
  IonIcons: IonIcon,
}

/**
 * These calls run once, when the module loads. Creating an icon component during a render instead
 * would give React a new type each time, and it would mount the icon again.
 */
export const NavBarCheckIcon = navBarIcon(Images.CheckIcon)
export const NavBarBackIcon = navBarIcon(Images.ArrowLeftCircle)
export const NavBarContinueIcon = navBarIcon(Images.ArrowRightCircle)
export const NavBarSkipIcon = navBarIcon(Images.SkipIcon)
export const NavBarAddIcon = navBarIcon(Images.AddIcon)
export const NavBarCancelIcon = navBarIcon(Images.CloseIcon)
export const NavBarLogIcon = navBarIcon(Images.DailyLogIcon)
export const NavBarMenuIcon = navBarIcon(Images.MenuIcon)
export const NavBarDownloadIcon = navBarIcon(Images.ArrowDownCircle)
export const NavBarShareIcon = navBarIcon(Images.ArrowUpCircle)

/**
 * The last argument is the size of the glyph itself, computed once at load. With a `scaleFactor`
 * of 1.5, this one is drawn at 30.
 */
export const NavBarSendIcon = navBarTextIcon('FontAwesome', 'paper-plane', 20 * scaleFactor)
export const NavBarPencilIcon = navBarTextIcon('SimpleLineIcons', 'pencil', 24 * scaleFactor)

/**
 * Icons without numbers take the standard size from `CommonStyles.smallIconImage`, so a change
 * there resizes all of them.
 */
export const EmailIcon = smallIcon(Images.MailIcon)
export const PasswordIcon = smallIcon(Images.PasswordIcon)
export const MapIcon = smallIcon(Images.MapIcon)
export const PhoneIcon = smallIcon(Images.PhoneIcon)
export const UserIcon = smallIcon(Images.UserIcon)
export const WalletIcon = smallIcon(Images.WalletIcon)
export const ShieldIcon = smallIcon(Images.ShieldIcon)
export const MapMarkerIcon = smallIcon(Images.MapMarkerIcon)
export const SearchIcon = smallIcon(Images.SearchIcon)
export const ClearIcon = smallIcon(Images.ClearIcon)
export const TruckIcon = smallIcon(Images.TruckIcon)
export const TagIcon = smallIcon(Images.TagIcon)
export const BuildingIcon = smallIcon(Images.BuildingIcon)
export const WifiIcon = smallIcon(Images.WifiIcon)
export const EngineIcon = smallIcon(Images.EngineIcon)
/**
 * The numbers are width and height, and replace the standard size. This icon is 8 wide and 12
 * high, and `width={16}` at render time makes it 16 by 12.
 */
export const ChevronRightIcon = smallIcon(Images.ChevronRightIcon, 8, 12)
export const CheckedIcon = smallIcon(Images.CheckedIcon, 12, 12)
export const AndroidSettingsIcon = smallIcon(Images.AndroidSettingsIcon, 30, 30)
export const IOSSettingsIcon = smallIcon(Images.IOSSettingsIcon, 30, 30)
export const BluetoothIcon = smallIcon(Images.BluetoothIcon, 30, 30)
export const Signal05Icon = smallIcon(Images.Signal05Icon)
export const Signal15Icon = smallIcon(Images.Signal15Icon)
export const Signal25Icon = smallIcon(Images.Signal25Icon)
export const Signal35Icon = smallIcon(Images.Signal35Icon)
export const Signal45Icon = smallIcon(Images.Signal45Icon)
export const Signal55Icon = smallIcon(Images.Signal55Icon)
export const BusyIcon = smallIcon(Images.BusyIcon)
/**
 * Has a fixed box of 30 by 27, while the other signal icons follow the theme. Swapping one for the
 * other can therefore move what is next to it.
 */
export const Signal15IconRed = smallIcon(Images.Signal15IconRed, 30, 27)
export const RightArrowLongIcon = smallIcon(Images.RightArrowLong, 24, 11)
export const CompassIcon = smallIcon(Images.CompassIcon, 18, 18)
export const ELDIcon = smallIcon(Images.ELDIcon, 24, 24)
export const GpsFixedIcon = smallIcon(Images.GpsFixedIcon, 18, 18)
export const SoundOffIcon = smallIcon(Images.SoundOffIcon, 18, 18)
export const SoundOnIcon = smallIcon(Images.SoundOnIcon, 18, 18)
export const Map2D3DIcon = smallIcon(Images.Map2D3DIcon, 18, 18)
export const MapModeAutoIcon = smallIcon(Images.MapModeAutoIcon, 18, 18)
export const MapModeDayIcon = smallIcon(Images.MapModeDayIcon, 18, 18)
export const MapModeNightIcon = smallIcon(Images.MapModeNightIcon, 18, 18)
export const MapNorthIcon = smallIcon(Images.MapNorthIcon, 18, 18)
export const MapRouteIcon = smallIcon(Images.MapRouteIcon, 18, 18)
export const DocumentFuelReceiptIcon = smallIcon(Images.DocumentIconFuelPump, 30, 30)
/**
 * All trip pins are 24 wide, but dropoff, gas and pickup are 30 high instead of 24. Code that
 * positions them by their height has to allow for both.
 */
export const TripPinDispatchIcon = smallIcon(Images.TripPinDispatch, 24, 24)
export const TripPinDocumentsIcon = smallIcon(Images.TripPinDocuments, 24, 24)
export const TripPinDropoffIcon = smallIcon(Images.TripPinDropoff, 24, 30)
export const TripPinGasIcon = smallIcon(Images.TripPinGas, 24, 30)
export const TripPinHomeIcon = smallIcon(Images.TripPinHome, 24, 24)
export const TripPinNavIcon = smallIcon(Images.TripPinNav, 24, 24)
export const TripPinOtherIcon = smallIcon(Images.TripPinOther, 24, 24)
export const TripPinPickupIcon = smallIcon(Images.TripPinPickup, 24, 30)
export const TripPinRelayOffIcon = smallIcon(Images.TripPinRelayOff, 24, 24)
export const TripPinRelayOnIcon = smallIcon(Images.TripPinRelayOn, 24, 24)
export const SteeringWheelIcon = smallIcon(Images.SteeringWheelIcon, 41, 41)
export const RouteIcon = smallIcon(Images.RouteIcon, 44, 44)

/**
 * The numbers of the images skip 2, 3 and 35 to 42, so they can't be derived from the position in
 * this list.
 */
export const ManeuverUndefinedIcon = maneuverIcon(Images.ManeuverIcon0)
export const ManeuverGoStraightIcon = maneuverIcon(Images.ManeuverIcon1)
export const ManeuverKeepRightIcon = maneuverIcon(Images.ManeuverIcon4)
export const ManeuverLightRightIcon = maneuverIcon(Images.ManeuverIcon5)
export const ManeuverQuiteRightIcon = maneuverIcon(Images.ManeuverIcon6)
export const ManeuverHeavyRightIcon = maneuverIcon(Images.ManeuverIcon7)
export const ManeuverKeepMiddleIcon = maneuverIcon(Images.ManeuverIcon8)
export const ManeuverKeepLeftIcon = maneuverIcon(Images.ManeuverIcon9)
export const ManeuverLightLeftIcon = maneuverIcon(Images.ManeuverIcon10)
export const ManeuverQuiteLeftIcon = maneuverIcon(Images.ManeuverIcon11)
export const ManeuverHeavyLeftIcon = maneuverIcon(Images.ManeuverIcon12)
export const ManeuverEnterHighwayRightLaneIcon = maneuverIcon(Images.ManeuverIcon13)
export const ManeuverEnterHighwayLeftLaneIcon = maneuverIcon(Images.ManeuverIcon14)
export const ManeuverLeaveHighwayRightLaneIcon = maneuverIcon(Images.ManeuverIcon15)
export const ManeuverLeaveHighwayLeftLaneIcon = maneuverIcon(Images.ManeuverIcon16)
export const ManeuverHighwayKeepRightIcon = maneuverIcon(Images.ManeuverIcon17)
export const ManeuverHighwayKeepLeftIcon = maneuverIcon(Images.ManeuverIcon18)
export const ManeuverRoundaboutHardRight = maneuverIcon(Images.ManeuverIcon19)
export const ManeuverRoundaboutRight = maneuverIcon(Images.ManeuverIcon20)
export const ManeuverRoundaboutSlightRight = maneuverIcon(Images.ManeuverIcon21)
export const ManeuverRoundaboutStraight = maneuverIcon(Images.ManeuverIcon22)
export const ManeuverRoundaboutSlightLeft = maneuverIcon(Images.ManeuverIcon23)
export const ManeuverRoundaboutLeft = maneuverIcon(Images.ManeuverIcon24)
export const ManeuverRoundaboutHardLeft = maneuverIcon(Images.ManeuverIcon25)
export const ManeuverRoundaboutUTurn = maneuverIcon(Images.ManeuverIcon26)
/**
 * The LH group runs the other way round: from hard left at 27 to hard right at 33, while the group
 * above runs from hard right at 19 to hard left at 25. Both end with the U-turn.
 */
export const ManeuverLHRoundaboutHardLeft = maneuverIcon(Images.ManeuverIcon27)
export const ManeuverLHRoundaboutLeft = maneuverIcon(Images.ManeuverIcon28)
export const ManeuverLHRoundaboutSlightLeft = maneuverIcon(Images.ManeuverIcon29)
export const ManeuverLHRoundaboutStraight = maneuverIcon(Images.ManeuverIcon30)
export const ManeuverLHRoundaboutSlightRight = maneuverIcon(Images.ManeuverIcon31)
export const ManeuverLHRoundaboutRight = maneuverIcon(Images.ManeuverIcon32)
export const ManeuverLHRoundaboutHardRight = maneuverIcon(Images.ManeuverIcon33)
export const ManeuverLHRoundaboutUTurn = maneuverIcon(Images.ManeuverIcon34)
export const ManeuverStartIcon = maneuverIcon(Images.ManeuverIcon43)
export const ManeuverEndIcon = maneuverIcon(Images.ManeuverIcon44)
export const ManeuverFerryIcon = maneuverIcon(Images.ManeuverIcon45)
export const ManeuverPassStationIcon = maneuverIcon(Images.ManeuverIcon46)
export const ManeuverHeadToIcon = maneuverIcon(Images.ManeuverIcon47)
export const ManeuverChangeLineIcon = maneuverIcon(Images.ManeuverIcon48)
export const ManeuverUTurnRightIcon = maneuverIcon(Images.ManeuverIconWarning)
export const ManeuverUTurnLeftIcon = maneuverIcon(Images.ManeuverIconWarning)

/**
 * Form and report icons have separate theme styles, so that either group can be resized without
 * the other.
 */
export const FormCargoIcon = formIcon(Images.FormIconCargo)
export const FormCartIcon = formIcon(Images.FormIconCart)
export const FormConfigurationIcon = formIcon(Images.FormIconConfiguration)
export const FormInspectionIcon = formIcon(Images.FormIconInspection)
export const FormRelayIcon = formIcon(Images.FormIconRelay)
export const FormTowTruckIcon = formIcon(Images.FormIconTowTruck)
export const FormTruckIcon = formIcon(Images.FormIconTruck)
export const FormWarehouseIcon = formIcon(Images.FormIconWarehouse)
export const FormWeighStationIcon = formIcon(Images.FormIconWeighStation)

export const ReportAccidentIcon = reportIcon(Images.ReportIconAccident)
export const ReportBreakdownIcon = reportIcon(Images.ReportIconBreakdown)
export const ReportCargoDamageIcon = reportIcon(Images.ReportIconCargoDamage)
export const ReportDetentionIcon = reportIcon(Images.ReportIconDetention)
export const ReportEmergencycon = reportIcon(Images.ReportIconEmergency)
export const ReportEquipmentStatusIcon = reportIcon(Images.ReportIconEquipmentStatus)
export const ReportGenericFormIcon = reportIcon(Images.ReportIconGenericForm)
export const ReportSecurementRepairIcon = reportIcon(Images.ReportIconSecurementRepair)
export const ReportTractorVerificationIcon = reportIcon(Images.ReportIconTractorVerification)
export const ReportWeightIcon = reportIcon(Images.ReportIconWeight)

/** Marks any icon with a dot in its top right corner. */
export function IconWithNotificationBadge({
  icon,
  showBadge = false,
  badgeSize = 6 * scaleFactor,
  badgeColor = Colors.redColor,
  badgeTopOffset = 6 * scaleFactor - badgeSize / 2,
  badgeRightOffset = 2 * scaleFactor - badgeSize / 2,
}: IconWithNotificationBadgeProps) {
  // Without a badge there is no extra `View` around the icon. Switching the badge on or off
  // therefore normally mounts the icon again, which would reset an icon that holds state.
  if (!showBadge) return icon
  return (
    <View>
      {icon}
      <View
        role="img"
        aria-label="Notification"
        style={{
          position: 'absolute',
          top: badgeTopOffset,
          right: badgeRightOffset,
          width: badgeSize,
          height: badgeSize,
          borderRadius: badgeSize / 2,
          backgroundColor: badgeColor,
        }}
      />
    </View>
  )
}

/** Returns an image or glyph icon in another color. */
export function recolorIcon(icon: IconElement, color: string) {
  // An element doesn't tell whether it draws an image or a glyph, so both props are set and the
  // icon ignores the one it doesn't use. The clone keeps the other props, such as `width`, and the
  // original element stays unchanged.
  return cloneElement(icon, { tintColor: color, color })
}

function navBarIcon(source: ImageSourcePropType) {
  return imageIcon(source, CommonStyles.navButtonImage)
}

function smallIcon(source: ImageSourcePropType, width?: number, height?: number) {
  // Pass both numbers or neither. Without a width the height is ignored, and a width alone would
  // replace the standard height with `undefined`.
  return imageIcon(source, { ...CommonStyles.smallIconImage, ...(width && { width, height }) })
}

function maneuverIcon(source: ImageSourcePropType) {
  return imageIcon(source, CommonStyles.maneuverIconImage)
}

function formIcon(source: ImageSourcePropType) {
  return imageIcon(source, CommonStyles.formIconImage)
}

function reportIcon(source: ImageSourcePropType) {
  return imageIcon(source, CommonStyles.reportIconImage)
}

/**
 * Returns a component, not an element. All uses of an icon share the same `box` object, so it must
 * not be modified.
 */
function imageIcon(source: ImageSourcePropType, box: ImageStyle) {
  // Later styles win, so a box of 24 by 24 followed by `{ width: 40 }` gives 40 by 24. Without a
  // size, the box is passed on as it is.
  return ({ tintColor, width, height }: IconProps) => (
    <Image
      source={source}
      tintColor={tintColor}
      style={width || height ? [box, given({ width, height })] : box}
    />
  )
}

/**
 * The type parameter ties `name` to the family, so that a glyph name is checked against the
 * component that has to draw it.
 */
function navBarTextIcon<Family extends keyof typeof glyphFamilies>(
  family: Family,
  name: ComponentProps<(typeof glyphFamilies)[Family]>['name'],
  size: number,
) {
  // TypeScript can't match a name with a component that is chosen by a generic key, so the cast
  // widens the name to a string. The signature has already checked it.
  const Glyph = glyphFamilies[family] as ComponentType<GlyphIconProps<string>>
  // `width` and `height` only change the box around the glyph, which keeps its own size.
  return ({ color, width, height }: IconProps) => (
    <View style={[CommonStyles.navButtonTextIcon, given({ width, height })]}>
      <Glyph name={name} size={size} color={color} />
    </View>
  )
}

/** Omits values that are missing or 0, so that they don't override the standard size. */
function given({ width, height }: IconProps) {
  // `{ width: 0, height: 12 }` becomes `{ height: 12 }`, so the standard width stays in force.
  return { ...(width ? { width } : {}), ...(height ? { height } : {}) }
}
