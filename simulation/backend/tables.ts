import type { ChatMessageAttributes } from 'app/models/messaging/Messaging'
import type { CarrierNode } from 'app/services/backend/operations/carrier'
import type { ChangeRequestActor } from 'app/services/backend/operations/changeRequest'
import type { DriverNode } from 'app/services/backend/operations/driver'
import type { VehicleNode } from 'app/services/backend/operations/vehicle'
import type { PasswordDigest } from './secrets'

// The rows that the backend stores. They are replaced, never changed.

/** An installation of the app. */
export interface InstallRow {
  id: string
  app_id: string
  name: string
  secret: string
  push_token: string | null
}

/** A driver with their account. */
export interface DriverRow extends Omit<DriverNode, 'carrier' | 'locked_to_app_install'> {
  email: string
  password: PasswordDigest
  carrier_id: string | null
  /** The only installation that may change the driver's logs. */
  install_id: string | null
}

/** A login. The ID is the digest of its access token. */
export interface LoginRow {
  id: string
  driver_id: string
  install_id: string
}

/** An email address whose password may be reset. */
export interface PasswordResetRow {
  id: string
}

export type CarrierRow = CarrierNode

/** The request of a driver who wants to join a carrier, or a carrier's invitation. */
export interface CarrierRequestRow {
  id: string
  carrier_id: string
  driver_email: string
  by: 'driver' | 'carrier'
  status: string
  comment: string | null
}

export interface LoggerRow {
  id: string
  version: number
  created_at: string
  product_name: string
  serial_number: string
  display_name: string | null
  carrier_id: string
}

export interface VehicleRow extends VehicleNode {
  vin: string
  carrier_id: string
}

/** All logs of a driver. The ID is the driver's. */
export interface LogBookRow {
  id: string
  /** Oldest first, as uploaded. */
  logs: readonly UploadedLog[]
  /** The number of the latest event that was accepted. */
  sequence_no: number
  hos_snapshot: object | null
}

export interface UploadedLog {
  date: string
  source_sequence_no: number
  is_signed?: boolean
  vehicles?: readonly UploadedVehicle[]
  locks?: readonly { instance_id: string }[]
  eld_events?: readonly UploadedEldEvent[]
}

interface UploadedVehicle {
  instance_id: string
}

export interface UploadedEldEvent {
  sequence_no: number
  event_type: number
  event_code: number
  event_time: string
  event_record_status: number
  vehicle_instance_id: string | null
  annotation?: string | null
  is_unidentified?: boolean
}

export interface UploadedLogEvent {
  sequence_no: number
  type: string
  date: string
  change_request_id?: string | null
  payload?: unknown
}

export interface ChangeRequestRow {
  id: string
  driver_id: string
  created_at: string
  min_date: string
  type: string
  status: string
  source_sequence_no: number
  opened_sequence_no: number | null
  closed_sequence_no: number | null
  payload: unknown
  requested_by_actor: ChangeRequestActor
  request_comment: string | null
  response_comment: string | null
  /** Identifies the lock in the log of the driver who hands over driving time. */
  lock_instance_id: string | null
}

export interface DVIRRow {
  id: string
  version: number
  created_at: string
  status: string
  carrier_id: string
  driver_id: string
  vehicle_id: string
  payload: Readonly<Record<string, unknown>>
}

export interface TripRow {
  id: string
  carrier_id: string
  created_at: string
  should_start_at: string | null
  status: string
  is_default: boolean
  driver_ids: readonly string[]
  head_event_hash: string | null
  requested_config: TripConfigRow | null
  active_config: TripConfigRow | null
  events: readonly TripEventRow[]
}

export interface TripConfigRow {
  created_at: string
  version: number
  payload: unknown
}

/** Parents come before their children. */
export interface TripEventRow {
  hash: string
  parent_hash: string | null
  merge_hash: string | null
  config_version: number | null
  created_at: string
  created_by: string
  task_id: string | null
  route_id: string | null
  waypoint_id: string | null
  latitude: number | null
  longitude: number | null
  logger_id: string | null
  vehicle_id: string | null
  vehicle_odometer: number | null
  type: string
  properties: unknown
}

export interface DocumentSchemeRow {
  id: string
  carrier_id: string
  created_at: string
  updated_at: string
  is_archived: boolean
  [field: string]: unknown
}

export interface DocumentRow {
  id: string
  version: number
  driver_id: string
  created_at: string
  updated_at: string
  scheme_id: string
  logger_id: string | null
  vehicle_id: string | null
  responses: readonly unknown[]
  [field: string]: unknown
}

/** The content is stored in a separate file. */
export interface FileRow {
  id: string
  /** The owner of the file. Pictures of drivers are visible to the whole carrier. */
  driver_id: string
  type: string
}

export interface ReportRow {
  id: string
  driver_id: string
  [field: string]: unknown
}

/** A channel of the chat. Its messages are appended to a list and never rewritten. */
export interface ChannelRow {
  id: string
  created_at: string
  name: string
  unique_name: string | null
  members: readonly ChannelMemberRow[]
}

export interface ChannelMemberRow {
  id: string
  /** A driver's ID, or an identity from `chat/people.ts`. */
  identity: string
  /** The index of the latest message that the member has read. */
  read_index: number | null
}

export interface ChatMessageRow {
  id: string
  channel_id: string
  index: number
  author: string
  text: string
  sent_at: string
  attributes: ChatMessageAttributes
}

/** Access to the chat. The ID is the digest of the token. */
export interface ChatTokenRow {
  id: string
  driver_id: string
  expires_at: string
}

/** The dispatcher's settings, once a developer has changed them. */
export interface DispatcherRow {
  id: string
  is_quiet: boolean
}
