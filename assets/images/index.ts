// Made by tools/makeImages.mjs.
import AddIcon from './AddIcon.png'
import AndroidSettingsIcon from './AndroidSettingsIcon.png'
import ArrowDownCircle from './ArrowDownCircle.png'
import ArrowLeftCircle from './ArrowLeftCircle.png'
import ArrowRightCircle from './ArrowRightCircle.png'
import ArrowUpCircle from './ArrowUpCircle.png'
import Badge from './Badge.png'
import Bell from './Bell.png'
import BluetoothIcon from './BluetoothIcon.png'
import Building from './Building.png'
import BuildingIcon from './BuildingIcon.png'
import BusyIcon from './BusyIcon.png'
import CheckIcon from './CheckIcon.png'
import CheckedIcon from './CheckedIcon.png'
import ChevronRightIcon from './ChevronRightIcon.png'
import ClearIcon from './ClearIcon.png'
import CloseIcon from './CloseIcon.png'
import CompassIcon from './CompassIcon.png'
import DailyLogIcon from './DailyLogIcon.png'
import DataSecurity from './DataSecurity.png'
import DateIcon from './DateIcon.png'
import DocumentIconFuelPump from './DocumentIconFuelPump.png'
import DriverID from './DriverID.png'
import ELDIcon from './ELDIcon.png'
import EngineIcon from './EngineIcon.png'
import FinishIcon from './FinishIcon.png'
import FormIconCargo from './FormIconCargo.png'
import FormIconCart from './FormIconCart.png'
import FormIconConfiguration from './FormIconConfiguration.png'
import FormIconInspection from './FormIconInspection.png'
import FormIconRelay from './FormIconRelay.png'
import FormIconTowTruck from './FormIconTowTruck.png'
import FormIconTruck from './FormIconTruck.png'
import FormIconWarehouse from './FormIconWarehouse.png'
import FormIconWeighStation from './FormIconWeighStation.png'
import GpsFixedIcon from './GpsFixedIcon.png'
import HomeLogo from './HomeLogo.png'
import IOSSettingsIcon from './IOSSettingsIcon.png'
import LaunchLogo from './LaunchLogo.png'
import LoginBackground from './LoginBackground.png'
import MailIcon from './MailIcon.png'
import ManeuverIcon0 from './ManeuverIcon0.png'
import ManeuverIcon1 from './ManeuverIcon1.png'
import ManeuverIcon10 from './ManeuverIcon10.png'
import ManeuverIcon11 from './ManeuverIcon11.png'
import ManeuverIcon12 from './ManeuverIcon12.png'
import ManeuverIcon13 from './ManeuverIcon13.png'
import ManeuverIcon14 from './ManeuverIcon14.png'
import ManeuverIcon15 from './ManeuverIcon15.png'
import ManeuverIcon16 from './ManeuverIcon16.png'
import ManeuverIcon17 from './ManeuverIcon17.png'
import ManeuverIcon18 from './ManeuverIcon18.png'
import ManeuverIcon19 from './ManeuverIcon19.png'
import ManeuverIcon2 from './ManeuverIcon2.png'
import ManeuverIcon20 from './ManeuverIcon20.png'
import ManeuverIcon21 from './ManeuverIcon21.png'
import ManeuverIcon22 from './ManeuverIcon22.png'
import ManeuverIcon23 from './ManeuverIcon23.png'
import ManeuverIcon24 from './ManeuverIcon24.png'
import ManeuverIcon25 from './ManeuverIcon25.png'
import ManeuverIcon26 from './ManeuverIcon26.png'
import ManeuverIcon27 from './ManeuverIcon27.png'
import ManeuverIcon28 from './ManeuverIcon28.png'
import ManeuverIcon29 from './ManeuverIcon29.png'
import ManeuverIcon3 from './ManeuverIcon3.png'
import ManeuverIcon30 from './ManeuverIcon30.png'
import ManeuverIcon31 from './ManeuverIcon31.png'
import ManeuverIcon32 from './ManeuverIcon32.png'
import ManeuverIcon33 from './ManeuverIcon33.png'
import ManeuverIcon34 from './ManeuverIcon34.png'
import ManeuverIcon4 from './ManeuverIcon4.png'
import ManeuverIcon43 from './ManeuverIcon43.png'
import ManeuverIcon44 from './ManeuverIcon44.png'
import ManeuverIcon45 from './ManeuverIcon45.png'
import ManeuverIcon46 from './ManeuverIcon46.png'
import ManeuverIcon47 from './ManeuverIcon47.png'
import ManeuverIcon48 from './ManeuverIcon48.png'
import ManeuverIcon5 from './ManeuverIcon5.png'
import ManeuverIcon6 from './ManeuverIcon6.png'
import ManeuverIcon7 from './ManeuverIcon7.png'
import ManeuverIcon8 from './ManeuverIcon8.png'
import ManeuverIcon9 from './ManeuverIcon9.png'
import ManeuverIconWarning from './ManeuverIconWarning.png'
import Map2D3DIcon from './Map2D3DIcon.png'
import MapGoal from './MapGoal.png'
import MapIcon from './MapIcon.png'
import MapInterstate from './MapInterstate.png'
import MapMarkerIcon from './MapMarkerIcon.png'
import MapModeAutoIcon from './MapModeAutoIcon.png'
import MapModeDayIcon from './MapModeDayIcon.png'
import MapModeNightIcon from './MapModeNightIcon.png'
import MapNorthIcon from './MapNorthIcon.png'
import MapPin from './MapPin.png'
import MapPlateBlue from './MapPlateBlue.png'
import MapPlateDay from './MapPlateDay.png'
import MapPlateNight from './MapPlateNight.png'
import MapRouteIcon from './MapRouteIcon.png'
import MapTownDay from './MapTownDay.png'
import MapTownNight from './MapTownNight.png'
import MapTruck from './MapTruck.png'
import MapUsHighwayDay from './MapUsHighwayDay.png'
import MapUsHighwayNight from './MapUsHighwayNight.png'
import MenuIcon from './MenuIcon.png'
import Notebook from './Notebook.png'
import PasswordIcon from './PasswordIcon.png'
import PhoneIcon from './PhoneIcon.png'
import PushNotification from './PushNotification.png'
import ReportIconAccident from './ReportIconAccident.png'
import ReportIconBreakdown from './ReportIconBreakdown.png'
import ReportIconCargoDamage from './ReportIconCargoDamage.png'
import ReportIconDetention from './ReportIconDetention.png'
import ReportIconEmergency from './ReportIconEmergency.png'
import ReportIconEquipmentStatus from './ReportIconEquipmentStatus.png'
import ReportIconGenericForm from './ReportIconGenericForm.png'
import ReportIconSecurementRepair from './ReportIconSecurementRepair.png'
import ReportIconTractorVerification from './ReportIconTractorVerification.png'
import ReportIconWeight from './ReportIconWeight.png'
import RightArrowLong from './RightArrowLong.png'
import RouteIcon from './RouteIcon.png'
import Rules from './Rules.png'
import SearchIcon from './SearchIcon.png'
import ShieldCheck from './ShieldCheck.png'
import ShieldIcon from './ShieldIcon.png'
import Signal05Icon from './Signal05Icon.png'
import Signal15Icon from './Signal15Icon.png'
import Signal15IconRed from './Signal15IconRed.png'
import Signal25Icon from './Signal25Icon.png'
import Signal35Icon from './Signal35Icon.png'
import Signal45Icon from './Signal45Icon.png'
import Signal55Icon from './Signal55Icon.png'
import SkipIcon from './SkipIcon.png'
import SoundOffIcon from './SoundOffIcon.png'
import SoundOnIcon from './SoundOnIcon.png'
import SteeringWheelIcon from './SteeringWheelIcon.png'
import TagIcon from './TagIcon.png'
import TripPinDispatch from './TripPinDispatch.png'
import TripPinDocuments from './TripPinDocuments.png'
import TripPinDropoff from './TripPinDropoff.png'
import TripPinGas from './TripPinGas.png'
import TripPinHome from './TripPinHome.png'
import TripPinNav from './TripPinNav.png'
import TripPinOther from './TripPinOther.png'
import TripPinPickup from './TripPinPickup.png'
import TripPinRelayOff from './TripPinRelayOff.png'
import TripPinRelayOn from './TripPinRelayOn.png'
import TruckIcon from './TruckIcon.png'
import UserIcon from './UserIcon.png'
import WalletIcon from './WalletIcon.png'
import WifiIcon from './WifiIcon.png'
/**
 * Maps the name of each image file, without its ending, to the imported image, so that code can
 * pick an image by name and the compiler rejects a misspelled one. Each image has its own import
 * with a fixed path, because a bundler can only include files whose paths it can read in the
 * source. The names are sorted as text, so ManeuverIcon10 comes before ManeuverIcon2. The numbers
 * of the maneuver icons have a gap between 34 and 43, so a name built from a number, such as
 * ManeuverIcon35, can give undefined. Changes made here by hand are lost when the tool writes the
 * file again.
 */
export const Images = {
  AddIcon: AddIcon,
  AndroidSettingsIcon: AndroidSettingsIcon,
  ArrowDownCircle: ArrowDownCircle,
  ArrowLeftCircle: ArrowLeftCircle,
  ArrowRightCircle: ArrowRightCircle,
  ArrowUpCircle: ArrowUpCircle,
  Badge: Badge,
  Bell: Bell,
  BluetoothIcon: BluetoothIcon,
  Building: Building,
  BuildingIcon: BuildingIcon,
  BusyIcon: BusyIcon,
  CheckIcon: CheckIcon,
  CheckedIcon: CheckedIcon,
  ChevronRightIcon: ChevronRightIcon,
  ClearIcon: ClearIcon,
  CloseIcon: CloseIcon,
  CompassIcon: CompassIcon,
  DailyLogIcon: DailyLogIcon,
  DataSecurity: DataSecurity,
  DateIcon: DateIcon,
  DocumentIconFuelPump: DocumentIconFuelPump,
  DriverID: DriverID,
  ELDIcon: ELDIcon,
  EngineIcon: EngineIcon,
  FinishIcon: FinishIcon,
  FormIconCargo: FormIconCargo,
  FormIconCart: FormIconCart,
  FormIconConfiguration: FormIconConfiguration,
  FormIconInspection: FormIconInspection,
  FormIconRelay: FormIconRelay,
  FormIconTowTruck: FormIconTowTruck,
  FormIconTruck: FormIconTruck,
  FormIconWarehouse: FormIconWarehouse,
  FormIconWeighStation: FormIconWeighStation,
  GpsFixedIcon: GpsFixedIcon,
  HomeLogo: HomeLogo,
  IOSSettingsIcon: IOSSettingsIcon,
  LaunchLogo: LaunchLogo,
  LoginBackground: LoginBackground,
  MailIcon: MailIcon,
  ManeuverIcon0: ManeuverIcon0,
  ManeuverIcon1: ManeuverIcon1,
  ManeuverIcon10: ManeuverIcon10,
  ManeuverIcon11: ManeuverIcon11,
  ManeuverIcon12: ManeuverIcon12,
  ManeuverIcon13: ManeuverIcon13,
  ManeuverIcon14: ManeuverIcon14,
  ManeuverIcon15: ManeuverIcon15,
  ManeuverIcon16: ManeuverIcon16,
  ManeuverIcon17: ManeuverIcon17,
  ManeuverIcon18: ManeuverIcon18,
  ManeuverIcon19: ManeuverIcon19,
  ManeuverIcon2: ManeuverIcon2,
  ManeuverIcon20: ManeuverIcon20,
  ManeuverIcon21: ManeuverIcon21,
  ManeuverIcon22: ManeuverIcon22,
  ManeuverIcon23: ManeuverIcon23,
  ManeuverIcon24: ManeuverIcon24,
  ManeuverIcon25: ManeuverIcon25,
  ManeuverIcon26: ManeuverIcon26,
  ManeuverIcon27: ManeuverIcon27,
  ManeuverIcon28: ManeuverIcon28,
  ManeuverIcon29: ManeuverIcon29,
  ManeuverIcon3: ManeuverIcon3,
  ManeuverIcon30: ManeuverIcon30,
  ManeuverIcon31: ManeuverIcon31,
  ManeuverIcon32: ManeuverIcon32,
  ManeuverIcon33: ManeuverIcon33,
  ManeuverIcon34: ManeuverIcon34,
  ManeuverIcon4: ManeuverIcon4,
  ManeuverIcon43: ManeuverIcon43,
  ManeuverIcon44: ManeuverIcon44,
  ManeuverIcon45: ManeuverIcon45,
  ManeuverIcon46: ManeuverIcon46,
  ManeuverIcon47: ManeuverIcon47,
  ManeuverIcon48: ManeuverIcon48,
  ManeuverIcon5: ManeuverIcon5,
  ManeuverIcon6: ManeuverIcon6,
  ManeuverIcon7: ManeuverIcon7,
  ManeuverIcon8: ManeuverIcon8,
  ManeuverIcon9: ManeuverIcon9,
  ManeuverIconWarning: ManeuverIconWarning,
  Map2D3DIcon: Map2D3DIcon,
  MapGoal: MapGoal,
  MapIcon: MapIcon,
  MapInterstate: MapInterstate,
  MapMarkerIcon: MapMarkerIcon,
  MapModeAutoIcon: MapModeAutoIcon,
  MapModeDayIcon: MapModeDayIcon,
  MapModeNightIcon: MapModeNightIcon,
  MapNorthIcon: MapNorthIcon,
  MapPin: MapPin,
  MapPlateBlue: MapPlateBlue,
  MapPlateDay: MapPlateDay,
  MapPlateNight: MapPlateNight,
  MapRouteIcon: MapRouteIcon,
  MapTownDay: MapTownDay,
  MapTownNight: MapTownNight,
  MapTruck: MapTruck,
  MapUsHighwayDay: MapUsHighwayDay,
  MapUsHighwayNight: MapUsHighwayNight,
  MenuIcon: MenuIcon,
  Notebook: Notebook,
  PasswordIcon: PasswordIcon,
  PhoneIcon: PhoneIcon,
  PushNotification: PushNotification,
  ReportIconAccident: ReportIconAccident,
  ReportIconBreakdown: ReportIconBreakdown,
  ReportIconCargoDamage: ReportIconCargoDamage,
  ReportIconDetention: ReportIconDetention,
  ReportIconEmergency: ReportIconEmergency,
  ReportIconEquipmentStatus: ReportIconEquipmentStatus,
  ReportIconGenericForm: ReportIconGenericForm,
  ReportIconSecurementRepair: ReportIconSecurementRepair,
  ReportIconTractorVerification: ReportIconTractorVerification,
  ReportIconWeight: ReportIconWeight,
  RightArrowLong: RightArrowLong,
  RouteIcon: RouteIcon,
  Rules: Rules,
  SearchIcon: SearchIcon,
  ShieldCheck: ShieldCheck,
  ShieldIcon: ShieldIcon,
  Signal05Icon: Signal05Icon,
  Signal15Icon: Signal15Icon,
  Signal15IconRed: Signal15IconRed,
  Signal25Icon: Signal25Icon,
  Signal35Icon: Signal35Icon,
  Signal45Icon: Signal45Icon,
  Signal55Icon: Signal55Icon,
  SkipIcon: SkipIcon,
  SoundOffIcon: SoundOffIcon,
  SoundOnIcon: SoundOnIcon,
  SteeringWheelIcon: SteeringWheelIcon,
  TagIcon: TagIcon,
  TripPinDispatch: TripPinDispatch,
  TripPinDocuments: TripPinDocuments,
  TripPinDropoff: TripPinDropoff,
  TripPinGas: TripPinGas,
  TripPinHome: TripPinHome,
  TripPinNav: TripPinNav,
  TripPinOther: TripPinOther,
  TripPinPickup: TripPinPickup,
  TripPinRelayOff: TripPinRelayOff,
  TripPinRelayOn: TripPinRelayOn,
  TruckIcon: TruckIcon,
  UserIcon: UserIcon,
  WalletIcon: WalletIcon,
  WifiIcon: WifiIcon,
}
