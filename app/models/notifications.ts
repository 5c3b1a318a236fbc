/*
 * Defines the notifications for the driver and turns a notification type into its title and text.
 * The names in `types` give the `NotificationType` union, `texts` must have an entry for each of
 * them, and `textsByType` is built from both when the module loads. Callers go through
 * `NotificationTypes._getTexts`, then call `text` with the parameters that the type needs. Modal
 * notices are a separate list, without texts here.
 */
import { getProfileFieldName } from './profile/profileFieldNames'

/** Notices that are shown only once, each on its own screen. */
export const ModalTypes = {
  IssueListOnLogin: 'issueListOnLogin',
  AutoLogout: 'autoLogout',
} as const

export type ModalType = (typeof ModalTypes)[keyof typeof ModalTypes]

/**
 * Kept apart from `NotificationTypes`, which adds a function: here `Object.values` gives nothing
 * but type names, and `NotificationType` stays a union of strings.
 */
const types = {
  FirmwareUpdate: 'firmwareUpdate',
  YardMoveOn: 'yardMoveOn',
  YardMoveOff: 'yardMoveOff',
  PersonalConveyanceOn: 'personalConveyanceOn',
  PersonalConveyanceOff: 'personalConveyanceOff',
  HOSRulesExemptionOn: 'HOSRulesExemptionOn',
  HOSRulesExemptionOff: 'HOSRulesExemptionOff',
  NewChangeRequests: 'newChangeRequests',
  Malfunction: 'malfunction',
  DataDiagnostics: 'dataDiagnostics',
  CoDriverDrivingTimeStatus: 'coDriverDrivingTimeStatus',
  AccountUpgraded: 'accountUpgraded',
  AccountChanged: 'accountChanged',
  NotRecorded: 'notRecorded',
  StorageDamaged: 'storageDamaged',
  ProfileRefused: 'profileRefused',
  ELDNotConnected: 'ELDNotConnected',
  ELDClockWrong: 'ELDClockWrong',
  TripEnded: 'tripEnded',
} as const

export type NotificationType = (typeof types)[keyof typeof types]

/**
 * Which fields matter depends on the type: for example, `malfunction` reads `code` and
 * `ELDNotConnected` reads `device`. Fixed texts ignore them all.
 */
export interface NotificationParams {
  /** The code of a malfunction or data diagnostic event. */
  code?: string
  coDriver?: { firstName: string | null; lastName: string | null } | null
  date?: string
  /** The new status of a co-driver driving time request. */
  status?: string
  /** The name of a field in the driver's profile. */
  field?: string
  /** The name of an ELD module. */
  device?: string
}

export interface NotificationTexts {
  type: NotificationType
  title: string
  text: (params: NotificationParams) => string
}

/** The types of toast notifications. */
export const NotificationTypes = {
  ...types,
  // Accepts any string and returns undefined for an unknown type, so callers have to handle that.
  // The map is created at the end of the module, and is read only when this function is called.
  _getTexts: (type: string): NotificationTexts | undefined => textsByType.get(type),
}

const coDriverOutcomes: Record<string, string> = {
  ACCEPTED: 'has been accepted.',
  REJECTED: 'has been rejected.',
  INVALID: 'has been cancelled due to an error.',
}

/**
 * A type without an entry here doesn't compile. The text is a string, or a function if it depends
 * on the parameters.
 */
const texts: Record<NotificationType, [title: string, text: string | NotificationTexts['text']]> = {
  firmwareUpdate: [
    'Firmware Update Pending',
    'The App needs to download the latest firmware for your ELD hardware.',
  ],
  yardMoveOn: ['Yard Move', 'Your carrier has granted you permission for the Yard Move use type.'],
  yardMoveOff: [
    'Yard Move',
    'Your carrier has retracted your permission for the Yard Move use type.',
  ],
  personalConveyanceOn: [
    'Personal Conveyance',
    'Your carrier has granted you permission for the Personal Conveyance use type.',
  ],
  personalConveyanceOff: [
    'Personal Conveyance',
    'Your carrier has retracted your permission for the Peronsal Conveyance use type.',
  ],
  HOSRulesExemptionOn: [
    'HOS Rules Exemption',
    'Your carrier has granted you exemption from the HOS rules.',
  ],
  HOSRulesExemptionOff: [
    'HOS Rules Exemption',
    'Your carrier has retracted your exemption from the HOS rules.',
  ],
  newChangeRequests: [
    'New Change Requests',
    'You have recevied new change requests from your fleet manager.',
  ],
  malfunction: [
    'ELD Malfunction Event',
    ({ code }) => `A new ELD malfunction event has been logged, code: ${code}.`,
  ],
  dataDiagnostics: [
    'Data Diagnostic Event',
    ({ code }) => `A new data diagnostic event has been logged, code: ${code}.`,
  ],
  coDriverDrivingTimeStatus: [
    'Co-Driver Driving Time',
    ({ coDriver, date, status = '' }) => {
      const name = coDriver ? ` to ${coDriver.firstName ?? ''} ${coDriver.lastName ?? ''}` : ''
      // A missing status, or one that isn't in the table, still gives a full sentence.
      const outcome = coDriverOutcomes[status] ?? 'has been updated.'
      // `name` brings its own leading space. With no co-driver, the date 'Monday' and the status
      // ACCEPTED, the result is 'Your co-driver driving time request on Monday has been accepted.'
      return `Your co-driver driving time request${name} on ${date} ${outcome}`
    },
  ],
  accountUpgraded: [
    'Account Upgraded',
    'Your account has been upgraded. Your app is being reset to allow new features.',
  ],
  accountChanged: [
    'Account Settings Changed',
    'Your account settings have been changed. Your app is being reset to reflect the changes.',
  ],
  notRecorded: [
    'ELD Data Not Recorded',
    'Your phone cannot store ELD data. Free up some storage so the app can continue recording.',
  ],
  storageDamaged: [
    'Storage Damaged',
    'The data on your phone was damaged. Everything that can still be read was kept. Please check your logs.',
  ],
  profileRefused: [
    'Profile Change Not Accepted',
    ({ field = '' }) =>
      `Your carrier's office has not accepted your new ${getProfileFieldName(field)}. Please ask your carrier.`,
  ],
  ELDNotConnected: [
    'ELD Not Connected',
    ({ device }) =>
      `${device} no longer connects automatically. Please connect your ELD before you drive.`,
  ],
  ELDClockWrong: [
    'ELD Clock Wrong',
    "Your ELD's clock is wrong. Your log uses your phone's clock, which is correct.",
  ],
  tripEnded: [
    'Trip Ended',
    "Your carrier's office has ended your trip, or given it to another driver.",
  ],
}

/**
 * A map, unlike a plain object, finds nothing for inherited names such as 'constructor', which
 * matters because `_getTexts` takes any string.
 */
const textsByType = new Map<string, NotificationTexts>(
  Object.values(types).map(type => {
    const [title, text] = texts[type]
    // Fixed texts are wrapped in a function, so callers can call `text` without checking which
    // kind it is.
    return [type, { type, title, text: typeof text === 'string' ? () => text : text }]
  }),
)
