import { blue, gold, green, icon, ink, orange, red, svg, white } from './svg.mjs'

const header = 28
const small = 16
const inline = 18

/** Pictures made of one icon of the icon package: [icon, width, height, color]. */
const plain = {
  CheckIcon: ['check-circle-outline', header],
  AddIcon: ['plus-circle-outline', header, header, gold],
  ArrowLeftCircle: ['arrow-left-circle-outline', header],
  ArrowRightCircle: ['arrow-right-circle-outline', header],
  ArrowDownCircle: ['arrow-down-circle-outline', header],
  ArrowUpCircle: ['arrow-up-circle-outline', header],
  SkipIcon: ['skip-next-circle-outline', header],
  FinishIcon: ['flag-checkered', header],
  CloseIcon: ['close-circle-outline', header],
  CompassIcon: ['compass-outline', inline],
  DailyLogIcon: ['clipboard-text-clock-outline', header],
  ELDIcon: ['memory', 24],
  GpsFixedIcon: ['crosshairs-gps', inline],
  MenuIcon: ['menu', header],
  MailIcon: ['email-outline', small],
  MapIcon: ['map-outline', small],
  Map2D3DIcon: ['rotate-3d-variant', inline],
  MapModeAutoIcon: ['theme-light-dark', inline],
  MapModeDayIcon: ['white-balance-sunny', inline],
  MapModeNightIcon: ['weather-night', inline],
  MapNorthIcon: ['compass-rose', inline],
  MapRouteIcon: ['map-marker-path', inline],
  PasswordIcon: ['lock-outline', small],
  PhoneIcon: ['phone', small],
  SoundOffIcon: ['volume-off', inline],
  SoundOnIcon: ['volume-high', inline],
  TruckIcon: ['truck', small],
  TagIcon: ['tag-outline', small],
  UserIcon: ['account-outline', small],
  WalletIcon: ['wallet-outline', small],
  WifiIcon: ['wifi', small],
  EngineIcon: ['engine', small],
  MapMarkerIcon: ['map-marker-outline', small],
  SearchIcon: ['magnify', small],
  ClearIcon: ['close-circle', small],
  BuildingIcon: ['office-building-outline', small],
  CheckedIcon: ['check-bold', 12],
  ShieldIcon: ['shield-outline', small],
  DriverID: ['card-account-details-outline', 50],
  Rules: ['clipboard-list-outline', 40],
  Building: ['office-building-outline', 40],
  Badge: ['seal', 64, 64, gold],
  Bell: ['bell-outline', 40],
  ShieldCheck: ['shield-check', 40],
  AndroidSettingsIcon: ['cog', 30],
  IOSSettingsIcon: ['cog-outline', 30],
  BluetoothIcon: ['bluetooth', 30],
  BusyIcon: ['timer-sand', small],
  RouteIcon: ['map-marker-path', 44],
  SteeringWheelIcon: ['steering', 41],
  DocumentIconFuelPump: ['gas-station', 30],
  ReportIconAccident: ['car-emergency', 42, 36],
  ReportIconBreakdown: ['car-wrench', 42, 36],
  ReportIconCargoDamage: ['package-variant-remove', 42, 36],
  ReportIconDetention: ['timer-pause', 42, 36],
  ReportIconEmergency: ['alert-octagon', 42, 36],
  ReportIconEquipmentStatus: ['truck-trailer', 42, 36],
  ReportIconGenericForm: ['file-document-outline', 42, 36],
  ReportIconSecurementRepair: ['link-variant', 42, 36],
  ReportIconTractorVerification: ['truck-check', 42, 36],
  ReportIconWeight: ['weight-pound', 42, 36],
  DateIcon: ['calendar-month-outline', 20],
}

/** The app shows these in a white circle that cuts the corners off, so icons stay in the middle. */
const forms = {
  FormIconCargo: 'package-variant-closed',
  FormIconCart: 'dolly',
  FormIconConfiguration: 'cog',
  FormIconInspection: 'clipboard-check-outline',
  FormIconRelay: 'swap-horizontal-bold',
  FormIconTowTruck: 'tow-truck',
  FormIconTruck: 'truck',
  FormIconWarehouse: 'warehouse',
  FormIconWeighStation: 'scale',
}

const discs = {
  TripPinDispatch: ['headset', blue],
  TripPinDocuments: ['file-document-outline', gold],
  TripPinHome: ['home', green],
  TripPinNav: ['navigation-variant', blue],
  TripPinOther: ['dots-horizontal', '#7E8AA2'],
  TripPinRelayOff: ['link-variant-off', red],
  TripPinRelayOn: ['link-variant', green],
}

const pins = {
  TripPinDropoff: ['package-down', red],
  TripPinGas: ['gas-station', orange],
  TripPinPickup: ['package-up', green],
}

const bars = {
  Signal05Icon: 0,
  Signal15Icon: 1,
  Signal25Icon: 2,
  Signal35Icon: 3,
  Signal45Icon: 4,
  Signal55Icon: 5,
}

/** Each picture with the size at which the app shows it. */
export const icons = {
  ...mapValues(plain, ([name, width, height = width, color = white]) => {
    const size = Math.min(width, height)
    return {
      width,
      height,
      svg: svg(width, height, icon(name, { x: width / 2, y: height / 2, size, color })),
    }
  }),
  ...mapValues(forms, name => ({
    width: 100,
    height: 100,
    svg: svg(100, 100, icon(name, { x: 50, y: 50, size: 62, color: ink })),
  })),
  ...mapValues(discs, ([name, color]) => ({
    width: 24,
    height: 24,
    svg: svg(
      24,
      24,
      `<circle cx="12" cy="12" r="12" fill="${color}"/>${icon(name, { x: 12, y: 12, size: 16, color: contrast(color) })}`,
    ),
  })),
  ...mapValues(pins, ([name, color]) => ({
    width: 24,
    height: 30,
    svg: svg(
      24,
      30,
      `<path d="M12 0a12 12 0 0 0-12 12c0 7 7 12 12 18c5-6 12-11 12-18a12 12 0 0 0-12-12" fill="${color}"/>${icon(name, { x: 12, y: 12, size: 16, color: contrast(color) })}`,
    ),
  })),
  ...mapValues(bars, count => ({ width: 16, height: 16, svg: signal(16, 16, count, white) })),
  Signal15IconRed: { width: 30, height: 27, svg: signal(30, 27, 1, red) },
  ChevronRightIcon: {
    width: 8,
    height: 12,
    svg: svg(
      8,
      12,
      `<path d="M1.5 1.5 6 6l-4.500 4.500" fill="none" stroke="${white}" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"/>`,
    ),
  },
  RightArrowLong: {
    width: 24,
    height: 11,
    svg: svg(
      24,
      11,
      `<path d="M1 5.500h21M18 1.500l4 4-4 4" fill="none" stroke="${white}" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"/>`,
    ),
  },
}

function signal(width, height, count, color) {
  const step = width / 5
  const bar = i => {
    const tall = (height * (i + 2)) / 6
    return `<rect x="${i * step + step * 0.1}" y="${height - tall}" width="${step * 0.8}" height="${tall}" rx="${step * 0.15}" fill="${color}" opacity="${i < count ? 1 : 0.3}"/>`
  }
  return svg(width, height, [0, 1, 2, 3, 4].map(bar).join(''))
}

/** Returns a dark color for light pins, and white for the others. */
function contrast(color) {
  return [gold, green, orange].includes(color) ? ink : white
}

function mapValues(table, draw) {
  return Object.fromEntries(Object.entries(table).map(([key, value]) => [key, draw(value)]))
}
