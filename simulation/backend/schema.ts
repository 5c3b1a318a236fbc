/**
 * The backend's GraphQL schema. A company's own backend also has to follow these rules, and those
 * in the descriptions below. Otherwise, drivers lose records or can't pass a roadside inspection.
 *
 * - **Errors** of GraphQL requests have the status 200. The `code` is next to the `message`, not in
 *   `extensions`, and `app/models/BackendError.ts` lists the codes. With a status of 400 or more,
 *   the phone doesn't read the body.
 * - **Repeated requests:** if a response gets lost, the phone sends the request again. Don't store
 *   anything twice. Where a description says "fail with NodeAlreadyExists", put the ID of what is
 *   already stored into the error as `node`, next to the `code`.
 * - **Queries** have to return everything that the backend accepted before them. If replicas or
 *   caches are some seconds behind, logins fail, log entries and signatures get lost, and trips and
 *   change requests arrive up to 15 minutes late.
 * - **Access tokens** must not expire, because the phone can't renew them. The error
 *   `InvalidClientCredentials` logs the driver out, even while driving. With the status 401,
 *   nothing is uploaded until the next login, and the driver doesn't notice.
 * - **Files:** the phone sends the officer's files and the photos in trip forms with a POST to
 *   `/v1/files`, and expects `{ id }`. The body is the file itself, not a form. The phone gets
 *   pictures from `/v1/files/` and `/v1/avatars/`, followed by the ID. If a file can't be sent,
 *   respond with a status of 400 or more.
 * - **Size:** a receipt with photos has several megabytes, and logs can have one. Many servers
 *   accept less by default. The phone then tries again forever, and trip forms lose their photos.
 * - **Connection check:** respond to a POST to `/v1/ping` with the status 200, even without an
 *   access token. Otherwise, a receipt that is too large for the connection holds up all later ones.
 * - **Push messages** notify the phone in `locked_to_app_install` of changes. Without them, trips and
 *   change requests arrive up to 15 minutes late. Send silent messages with the data `format`, which
 *   is "app-envelope-1", and `body`, which is a JSON text like
 *   `{"type":"RESOURCES_CHANGED","resources":[{"type":"TripWorkflow"}]}`. The types are in
 *   `app/sagas/user/sync/notices.ts`.
 * - **Times** are ISO 8601 texts with "Z" or an offset. Log dates are "YYYY-MM-DD". The `Date`
 *   header has to be right. Otherwise, the app stops and says that the phone's clock is wrong.
 * - **Browsers** only connect if the backend allows other origins (CORS), see
 *   `tools/backend/listen.ts`.
 * - **Backups:** if you restore a backup, phones delete the documents that it lacks.
 */
export const schemaText = /* GraphQL */ `
scalar JSON
"A file of a multipart request."
scalar Upload

type Query {
  "The installation that the driver logged in with."
  app_install: AppInstall
  viewer: Node
  "Null when there is none, or none newer than the version."
  node(id: ID!, version_gt: Int): Node
  carriers(query: String!, first: Int): Carriers!
  logger(product_name: String!, serial_number: String!): Logger
}

interface Node { id: ID! }
enum SortKey { CREATED_AT UPDATED_AT }

type AppInstall { install_id: ID! }
type User { id: ID! email: String }

type Driver implements Node {
  id: ID!
  version: Int!
  created_at: String
  email: String
  first_name: String
  last_name: String
  state: String
  license_number: String
  phone_number: String
  allow_yard_move: Boolean
  allow_personal_conveyance: Boolean
  exempt_from_hos_rules: Boolean
  """
  For example, "FMCSA". The app only shows the hours left if this and the next two fields have a
  combination of values from app/models/hos/hosRulesValues.ts.
  """
  hos_rules_mode: String
  "For example, 70/8."
  duty_cycle_type: String
  "Either property or passenger."
  vehicle_type: String
  ex_us_30_minute_break: Boolean
  ex_us_24_hour_cycle_reset: Boolean
  split_berth_enabled: Boolean
  saved_devices: JSON
  avatar_id: ID
  "The only phone that may upload the driver's logs."
  locked_to_app_install: AppInstall
  carrier: Carrier
  request_to_join_carrier: CarrierRequest
  invitations_from_carriers: [CarrierRequest!]!
  daily_logs(last: Int, since_sequence_no: Int): DailyLogs!
  pending_daily_log_change_requests(min_date: String!): ChangeRequests!
  co_driver_daily_log_change_requests(
    co_driver_id: ID!
    lock_instance_id: String!
  ): ChangeRequests!
  dvirs(last: Int!): DVIRs!
  "New trips. They have the status ACCEPTED, because the phone rejects all others."
  pending_trip_workflows: TripWorkflows!
  active_trip_workflow: TripWorkflow
  default_trip_workflow: TripWorkflow
  documents(last: Int, sort_key: SortKey): Documents!
}

type Carrier implements Node {
  id: ID!
  version: Int!
  name: String
  street_address: String
  city: String
  state: String
  zipcode: String
  dot_number: String
  phone_number: String
  "Required, for example America/Chicago. The days of the logs depend on it."
  timezone: String
  start_time_of_day: String
  """
  "trip_workflow" enables trips and the map, "navigation" only the map, and
  "twilio_driver_support_channel" the chat.
  """
  feature_flags: [String!]
  vehicle(vin: String!): Vehicle
  vehicles(query: String!): Vehicles!
  drivers(query: String!): Drivers!
  document_schemes(after: String, include_archived: Boolean, sort_key: SortKey): DocumentSchemes!
}
type Carriers { nodes: [Carrier!]! }
type Drivers { nodes: [DriverSummary!]! }
"What colleagues may see."
type DriverSummary { id: ID! first_name: String last_name: String email: String }
type CarrierRequest { carrier: Carrier! status: String! carrier_comment: String }

type Vehicle implements Node {
  id: ID!
  version: Int!
  created_at: String
  vin: String
  power_unit_number: String
  has_auto_idle_pd: Boolean
  quirks: JSON
  dvirs(last: Int!): DVIRs!
}
type Vehicles { nodes: [Vehicle!]! }

"An ELD module."
type Logger implements Node {
  id: ID!
  version: Int!
  created_at: String
  product_name: String!
  serial_number: String!
  display_name: String
  carrier: Carrier
}

type DailyLog implements Node { id: ID! date: String! payload: JSON! }
type DailyLogs { nodes: [DailyLog!]! }

"""
The answer to a request is an event in update_daily_logs. The event has the type
CLOSE_CHANGE_REQUEST, the request's ID as change_request_id, and a payload with the new status and
the comment. Until then, the request stays PENDING.
"""
type DailyLogChangeRequest implements Node {
  id: ID!
  created_at: String!
  min_date: String!
  type: String!
  status: String!
  source_sequence_no: Int
  opened_sequence_no: Int
  "The sequence_no of the answer. Null until then."
  closed_sequence_no: Int
  payload: JSON
  requested_by_actor: Actor
  request_comment: String
  response_comment: String
}
type ChangeRequests { nodes: [DailyLogChangeRequest!]! }
type Actor { id: ID role: String first_name: String last_name: String email: String }

type DVIR implements Node {
  id: ID!
  version: Int!
  status: String!
  "Not in the form in which the phone sends it: see create_dvir and saveDVIR in dvirs.ts."
  payload: JSON!
  vehicle: Vehicle
}
type DVIRs { nodes: [DVIR!]! }

type TripWorkflow implements Node {
  id: ID!
  status: String!
  created_at: String
  is_default: Boolean
  should_start_at: String
  head_event_hash: String
  drivers: [TripWorkflowDriver!]
  requested_config: TripWorkflowConfig
  active_config: TripWorkflowConfig
  events(since_hash: String): TripWorkflowEvents!
}
type TripWorkflows { nodes: [TripWorkflow!]! }
type TripWorkflowDriver { status: String driver: DriverSummary }
type TripWorkflowConfig { created_at: String version: Int! payload: JSON }
type TripWorkflowEvents { nodes: [TripWorkflowEvent!]! }
type TripWorkflowEvent {
  hash: String!
  parent_hash: String
  merge_hash: String
  config: Version
  latitude: Float
  longitude: Float
  created_at: String
  created_by: Reference
  task_id: String
  waypoint_id: String
  route_id: String
  logger: Reference
  vehicle: Reference
  vehicle_odometer: Float
  type: String!
  properties: JSON
}
type Version { version: Int! }
type Reference { id: ID! }

type DocumentScheme implements Node {
  id: ID!
  created_at: String
  updated_at: String
  category: String
  title: String
  description: String
  icon: String
  requires_location: Boolean
  requires_vehicle: Boolean
  is_archived: Boolean
  default_sort_field: String
  sortable_fields: JSON
  fields: JSON
  template: String
}
type DocumentSchemes { nodes: [DocumentScheme!]! page_info: PageInfo! }
type PageInfo { end_cursor: String has_next_page: Boolean! }

type Document implements Node {
  id: ID!
  version: Int!
  created_at: String
  updated_at: String
  scheme: DocumentScheme!
  latitude: Float
  longitude: Float
  logger: Reference
  vehicle: Reference
  vehicle_odometer: Float
  responses: JSON
}
type Documents { nodes: [Document!]! }

type Mutation {
  create_app_install(input: CreateAppInstallInput!): CreateAppInstallPayload
  update_app_install(input: UpdateAppInstallInput!): AppInstallPayload

  create_driver(input: CreateDriverInput!): Done
  login(input: UserLoginInput!): LoginPayload
  forgot_password(input: ForgotPasswordInput!): Done
  reset_password(input: ResetPasswordInput!): Done
  change_password(input: ChangePasswordInput!): UserPayload
  change_email(input: ChangeEmailInput!): UserPayload
  lock_driver_to_app_install(input: LockDriverToAppInstallInput!): DriverPayload
  unlock_driver_from_app_install(input: UnlockDriverFromAppInstallInput!): DriverPayload
  update_driver(input: UpdateDriverInput!): DriverPayload
  renew_twilio_access_token(input: RenewTwilioAccessTokenInput!): AccessTokenPayload

  request_to_join_carrier(input: RequestToJoinCarrierInput!): CarrierRequestPayload
  cancel_request_to_join_carrier(input: CancelRequestToJoinCarrierInput!): DriverPayload
  respond_to_carrier_invitation(input: RespondToCarrierInvitationInput!): DriverPayload

  "If a module with this product_name and serial_number is known, fail with NodeAlreadyExists."
  register_logger(input: RegisterLoggerInput!): LoggerPayload
  save_raw_data(input: SaveRawDataInput!): LoggerPayload
  "If the carrier has a vehicle with this VIN, fail with NodeAlreadyExists."
  create_vehicle(input: CreateVehicleInput!): VehiclePayload
  update_vehicle(input: UpdateVehicleInput!): VehiclePayload

  """
  Only accept this from the phone in locked_to_app_install. Otherwise, fail with DriverLockError.

  The sequence_no of each event and the source_sequence_no of each log must be higher than all of
  these numbers that are stored for the driver. Otherwise, store nothing and fail with
  StaleOperation. Accept gaps between the numbers.
  """
  update_daily_logs(input: UpdateDailyLogsInput!): DriverPayload
  """
  Create a change request for the co-driver. Once it is answered, create one with the type
  CHANGE_REQUEST_CLOSED for the driver who offers the driving, as in changeRequests.ts. Otherwise,
  driving that the co-driver has accepted counts for both drivers.
  """
  assign_driving_time_to_co_driver(
    input: AssignDrivingTimeToCoDriverInput!
  ): CoDriverChangeRequestPayload

  "If the driver's inspection with this created_at is known, fail with NodeAlreadyExists."
  create_dvir(input: CreateDVIRInput!): DVIRPayload
  update_dvir(input: UpdateDVIRInput!): DVIRPayload

  """
  Ignore events whose hash is known. If the event of the stored head_event_hash isn't an ancestor of
  the new one, store nothing and fail with StaleOperation. Otherwise, two phones can start the same
  trip.

  TRIP_STARTED changes the trip's status from ACCEPTED to ACTIVE, TRIP_COMPLETED from ACTIVE to
  COMPLETED. Otherwise, the trip can't continue on another phone.

  CONFIG_ACCEPTED makes properties.config the active_config: its version, and the other fields as
  payload. CONFIG_ACCEPTED and CONFIG_REJECTED remove the requested_config if it has that version.
  """
  save_trip_workflow_events(input: SaveTripWorkflowEventsInput!): TripWorkflowPayload
  respond_to_trip_workflow_request(
    input: RespondToTripWorkflowRequestInput!
  ): TripWorkflowPayload

  "If the driver's document with this created_at is known, fail with NodeAlreadyExists."
  create_document(input: CreateDocumentInput!): DocumentPayload
  """
  If the driver's report with this created_at is known, return its ID. If you return an error, the
  driver can't send the logs to the officer.
  """
  create_report(input: CreateReportInput!): ReportPayload
  """
  The officer's file lacks its check values. Add them before you send it to the regulator, as in
  reports.ts. It also lacks the ELD authentication value, which requires the provider's key.
  """
  send_report(input: SendReportInput!): TransactionPayload
  save_client_diagnostics(input: SaveClientDiagnosticsInput!): TransactionPayload
}

type Done { client_mutation_id: String }
type CreateAppInstallPayload { app_install: AppInstall! secret: String! }
type AppInstallPayload { app_install: AppInstall! }
type LoginPayload { user: User! access_token: String! }
type UserPayload { user: User! }
type DriverPayload { driver: Driver! }
type AccessTokenPayload { access_token: String! }
type CarrierRequestPayload { request: CarrierRequest! driver: Driver! }
type LoggerPayload { logger: Logger! }
type VehiclePayload { vehicle: Vehicle! }
type CoDriverChangeRequestPayload { co_driver_daily_log_change_request: DailyLogChangeRequest! }
type DVIRPayload { dvir: DVIR! }
type TripWorkflowPayload { workflow: TripWorkflow! }
type DocumentPayload { document: Document! }
type ReportPayload { report: Reference! }
type TransactionPayload { transaction_id: String }

input CreateAppInstallInput { app_id: String! name: String! }
input UpdateAppInstallInput {
  fields: [String!]!
  push_provider: String
  """
  iPhones send one of Apple's tokens, although push_provider is "fcm". Their header X-Device-OS
  starts with "iOS". In messages to them, format and body are next to aps.
  """
  push_token: String
}
input CreateDriverInput { email: String! password: String! accepted_tos: Boolean! }
input UserLoginInput { username: String! password: String! }
input ForgotPasswordInput { username: String! }
input ResetPasswordInput {
  username: String!
  new_password: String!
  "One of these two proves who asks."
  old_password: String
  reset_token: String
}
input ChangePasswordInput { new_password: String! }
input ChangeEmailInput { new_email: String! }
input LockDriverToAppInstallInput { force: Boolean! eld_version: Int! }
input UnlockDriverFromAppInstallInput { client_mutation_id: String }
input UpdateDriverInput {
  version: Int!
  "The names of those that follow and are to change."
  fields: [String!]!
  first_name: String
  last_name: String
  state: String
  license_number: String
  phone_number: String
  hos_rules_mode: String
  duty_cycle_type: String
  vehicle_type: String
  ex_us_30_minute_break: Boolean
  ex_us_24_hour_cycle_reset: Boolean
  split_berth_enabled: Boolean
  saved_devices: JSON
  avatar: Upload
}
input RenewTwilioAccessTokenInput { services: [String!]! }

input RequestToJoinCarrierInput { carrier_id: ID! }
input CancelRequestToJoinCarrierInput { client_mutation_id: String }
input RespondToCarrierInvitationInput { carrier_id: ID! accept: Boolean! }

input RegisterLoggerInput { product_name: String! serial_number: String! display_name: String }
input SaveRawDataInput { logger_id: ID! fields: [String!]! rows: [JSON!]! }
input CreateVehicleInput {
  vin: String!
  power_unit_number: String
  has_auto_idle_pd: Boolean
  quirks: JSON
}
input UpdateVehicleInput { id: ID! version: Int! fields: [String!]! quirks: JSON }

input UpdateDailyLogsInput {
  events: [JSON!]!
  logs: [JSON!]!
  hos_snapshot: JSON
  eld_version: Int!
}
input AssignDrivingTimeToCoDriverInput {
  co_driver_id: ID!
  source_sequence_no: Int!
  lock_instance_id: String!
  driving_event_sequence_no: Int!
  start_time: String!
  end_time: String!
  comment: String
}

input CreateDVIRInput {
  created_at: String!
  vehicle_id: ID!
  inspected_at: String!
  carrier_name: String
  carrier_version: String
  timezone: String
  vehicle_version: Int
  vehicle_power_unit_number: String
  vehicle_odometer: Float
  latitude: Float
  longitude: Float
  location_description: String
  reporting_signature: JSON!
  trailers: [JSON!]!
  defects: [JSON!]!
}
input UpdateDVIRInput {
  id: ID!
  version: Int!
  "Exactly one of these three."
  edit: EditDVIRInput
  mechanic_review: MechanicReviewInput
  followup_review: FollowupReviewInput
}
input EditDVIRInput {
  fields: [String!]!
  inspected_at: String
  carrier_name: String
  carrier_version: String
  timezone: String
  vehicle_version: Int
  vehicle_power_unit_number: String
  vehicle_odometer: Float
  latitude: Float
  longitude: Float
  location_description: String
  reporting_signature: JSON
  trailers: [JSON!]
  defects: [JSON!]
}
input MechanicReviewInput { resolution: String! signature: JSON! }
input FollowupReviewInput { signature: JSON }

input SaveTripWorkflowEventsInput {
  workflow_id: ID!
  head_event_hash: String
  events: [TripWorkflowEventInput!]!
}
input TripWorkflowEventInput {
  hash: String!
  parent_hash: String
  merge_hash: String
  config_version: Int
  created_at: String!
  task_id: String
  route_id: String
  waypoint_id: String
  latitude: Float
  longitude: Float
  logger_id: ID
  vehicle_id: ID
  vehicle_odometer: Float
  type: String!
  """
  In a form, the value of a photo is {id} with the ID of a file that the phone has sent before, or
  null if there is no photo. This hasn't been tested with a real backend.
  """
  properties: JSON
}
input RespondToTripWorkflowRequestInput { workflow_id: ID! accepted: Boolean! comment: String }

input CreateDocumentInput {
  created_at: String!
  scheme_id: ID!
  latitude: Float
  longitude: Float
  logger_id: ID
  vehicle_id: ID
  vehicle_odometer: Float
  "An answer's value may be a file."
  responses: [JSON!]!
}
input CreateReportInput {
  source_sequence_no: Int
  created_at: String!
  output_file_comment: String
  min_date: String!
  max_date: String!
  template: JSON!
  files: [JSON!]!
}
input SendReportInput { report_id: ID! protocol: String! }
input SaveClientDiagnosticsInput { created_at: String! last_sentry_event: JSON logs: [String!]! }
`
