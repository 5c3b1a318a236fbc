import type { Listenable } from 'app/core/Emitter'
import type { Device } from 'app/models/vehicle/Device'
import type { Vehicle } from 'app/models/vehicle/Vehicle'

import type * as nodes from './nodes'
import type { Answer } from './selection'

/**
 * The carrier's back-end. Every operation fails with a `BackendError`; none is repeated by itself.
 * Answers keep the back-end's own names and its ISO 8601 texts of times.
 */
export interface Backend
  extends BackendConnection,
    AccountOperations,
    CarrierOperations,
    VehicleOperations,
    DailyLogOperations,
    DVIROperations,
    TripWorkflowOperations,
    DocumentOperations,
    ReportOperations {}

export interface BackendConnection extends Listenable<BackendEvents> {
  /** Comes before everything else. `reset` wipes what the embedded back-end keeps. */
  initialize(options?: { reset?: boolean }): Promise<void>

  /** Asks whether the back-end can be reached; neither waits its turn nor causes an event. */
  ping(timeout: number): Promise<HttpResponse>
  /** A request to any address. */
  getJSON(options: RequestOptions): Promise<HttpResponse>
  /** Downloads a file to `path`, or to a new temporary file. */
  getFile(options: RequestOptions & { path?: string }): Promise<DownloadedFile>
}

/** What happens to the requests that wait their turn. */
export interface BackendEvents {
  /** It is about to be sent. */
  request: Pick<RequestRecord, 'method' | 'url'>
  /** An answer came, be it a refusal. */
  response: HttpResponse
  /** It failed without a usable answer. */
  error: Error
}

export interface RequestOptions {
  url: string
  method?: string
  headers?: Readonly<Record<string, string>>
  /** Needs a `Content-Type` among the headers. */
  body?: string
  /** In milliseconds. */
  timeout?: number
}

export interface RequestRecord {
  readonly method: string
  readonly url: string
  /** As sent, but without the values that give access. */
  readonly headers: Readonly<Record<string, string>>
  readonly sentTime: Temporal.Instant
}

export interface HttpResponse {
  readonly request: RequestRecord
  readonly status: number
  readonly headers: Pick<Headers, 'get'>
  /** The back-end's id of the request, "-" when it gave none. */
  readonly xrid: string
  readonly receivedTime: Temporal.Instant
  /** The body, read anew each time; fails when it is no JSON. */
  readonly json: unknown
}

export interface DownloadedFile {
  path: string
  headers: Pick<Headers, 'get'>
  xrid: string
}

/** What an installation of the application proves itself with. */
export interface AppInstall {
  installId: string
  installSecret: string
}

export interface UserPassword {
  /** The driver's e-mail address. */
  username: string
  password: string
}

export interface AccountOperations {
  createAppInstall(appId: string, name: string): Promise<AppInstall>
  /** Without a token nothing is pushed any more. */
  setFcmToken(appInstall: AppInstall, token?: string | null): Promise<void>

  createAccount(appInstall: AppInstall, email: string, password: string): Promise<void>
  /** The access token is what all operations of the driver start with. */
  login(
    appInstall: AppInstall,
    username: string,
    password: string,
  ): Promise<{ id: string; email: string; accessToken: string }>
  requestResetPassword(appInstall: AppInstall, username: string): Promise<void>
  /** By the code that the driver was sent, or by the old password. */
  resetPassword(
    appInstall: AppInstall,
    username: string,
    resetToken: string | null,
    newPassword: string,
    oldPassword?: string | null,
  ): Promise<void>
  changeEmail(credentials: UserPassword, newEmail: string): Promise<void>
  changePassword(
    credentials: UserPassword,
    newPassword: string,
  ): Promise<{ id: string; email: string }>

  /** Only the installation that holds the lock may change the driver's records. */
  lockDriverToAppInstall(accessToken: string, force?: boolean): Promise<{ version: number }>
  unlockDriverFromAppInstall(accessToken: string): Promise<{ version: number }>

  getDriverInfo(accessToken: string, request: DriverInfoRequest): Promise<DriverInfo>
  /** `fields` are those of `User.toBackend`, and `avatar`: the file of a new picture, or null. */
  updateDriverInfo(
    accessToken: string,
    version: number,
    fields: Readonly<Record<string, unknown>>,
  ): Promise<{ version: number; avatarId: string | null }>
  getDriverAvatar(accessToken: string, avatarId: string): Promise<{ path: string }>
  /** Gives the access token of the chat service. */
  renewTwilioAccessToken(
    accessToken: string,
    input: { services: readonly string[] },
  ): Promise<string>
}

export interface DriverInfoRequest {
  driverId: string
  /** Only what is newer than these versions comes back. */
  driverVersion?: number | null
  carrierId?: string | null
  carrierVersion?: number | null
}

export interface DriverInfo {
  driver: DriverNode | null
  /** The one that the driver has moved to, or the known one if it is newer. */
  carrier?: CarrierNode | null
}

/** For `User.fromBackend`. */
export type DriverNode = Answer<typeof nodes.driver> & { carrier: CarrierNode | null }

export interface CarrierOperations {
  carrierSearch(accessToken: string, query: string): Promise<CarrierSummaryNode[]>
  getPublicCarrierSummary(accessToken: string, carrierId: string): Promise<CarrierSummaryNode>
  /** Null when the carrier is not newer than `sourceVersion`. */
  getCarrierForUser(
    accessToken: string,
    carrierId: string,
    sourceVersion?: number | null,
  ): Promise<CarrierNode | null>
  requestJoinCarrier(accessToken: string, carrierId: string): Promise<void>
  cancelRequestJoinCarrier(accessToken: string, carrierId: string): Promise<void>
  getInvitationStatus(accessToken: string): Promise<InvitationStatus>
  respondToInvitation(accessToken: string, carrierId: string, accept: boolean): Promise<void>
  driverSearch(
    accessToken: string,
    query: string,
    carrier: { readonly remoteId: string | null },
  ): Promise<DriverSummaryNode[]>
}

export type CarrierSummaryNode = Answer<typeof nodes.carrierSummary>

/** For `Carrier.fromBackend`. */
export type CarrierNode = Answer<typeof nodes.carrier>

export interface CarrierInvitation {
  carrier_id: string
  comment: string | null
  status: string
}

/** Holds only what there is. */
export interface InvitationStatus {
  /** By the driver. */
  join_request?: CarrierInvitation
  /** By carriers. */
  invitations?: CarrierInvitation[]
  /** The carrier that the driver belongs to. */
  carrier_id?: string
}

export type DriverSummaryNode = Answer<typeof nodes.driverSummary>

export interface VehicleOperations {
  /** Finds an ELD module. */
  getDeviceByNameAndSerial(
    accessToken: string,
    productName: string,
    serialNumber: string,
  ): Promise<DeviceNode | null>
  createDevice(
    accessToken: string,
    device: Pick<Device, 'productName' | 'serialNumber' | 'displayName'>,
  ): Promise<{ id: string; version: number }>
  uploadRawData(
    accessToken: string,
    loggerId: string,
    fields: readonly string[],
    rows: readonly (readonly unknown[])[],
  ): Promise<void>

  /** Looks among the vehicles of the driver's carrier. */
  getVehicleByVin(
    accessToken: string,
    vin: string,
  ): Promise<(VehicleNode & { carrier_id: string }) | null>
  /** Null when the vehicle is not newer than `sourceVersion`. */
  getVehicleById(
    accessToken: string,
    vehicleId: string,
    sourceVersion?: number | null,
  ): Promise<VehicleNode | null>
  createVehicle(
    accessToken: string,
    vehicle: Pick<Vehicle, 'vin' | 'cmvPowerUnitNumber' | 'hasAutoIdlePD' | 'quirks'>,
  ): Promise<{ id: string; version: number }>
  /** Sends only the quirks. */
  updateVehicle(
    accessToken: string,
    vehicle: Pick<Vehicle, 'remoteId' | 'version' | 'quirks'>,
  ): Promise<{ id: string; version: number }>
  vehicleSearch(
    accessToken: string,
    query: string,
    carrier: { readonly remoteId: string | null },
  ): Promise<VehicleNode[]>
}

/** For `Device.fromBackend`. */
export type DeviceNode = Answer<typeof nodes.device> & { carrier_id: string | null }

/** For `Vehicle.fromBackend`. */
export type VehicleNode = Answer<typeof nodes.vehicle>

export interface DailyLogOperations {
  /** The last so many logs, of those changed after the sequence number; for `DailyLog.fromBackend`. */
  getDailyLogs(
    accessToken: string,
    last?: number | null,
    sinceSequenceNo?: number | null,
  ): Promise<{ logs: object[]; isLockedToAppInstall: boolean }>
  /** Fails with StaleOperation when it is based on logs that changed meanwhile. */
  updateDailyLogs(
    accessToken: string,
    logs: readonly object[],
    events: readonly object[],
    hosSnapshot: object | null,
  ): Promise<void>

  /** Those for the day and later ones. */
  getPendingChangeRequests(accessToken: string, minDate: string): Promise<PendingChangeRequest[]>
  getChangeRequestInfo(accessToken: string, changeRequestId: string): Promise<ChangeRequestInfo>

  getCoDriverChangeRequests(
    accessToken: string,
    coDriverId: string,
    lockInstanceId: string,
  ): Promise<CoDriverChangeRequest[]>
  /** Takes the form that `CoDriverDrivingTimeRequest.toBackend` gives. */
  assignDrivingTimeToCoDriver(
    accessToken: string,
    input: object,
  ): Promise<Omit<CoDriverChangeRequest, 'requestedByUser'>>
}

interface ChangeRequestSummary {
  id: string
  /** The first day that it affects. */
  date: string
  type: string
  createdAt: string
  status: string
  sourceSequenceNo: number | null
}

/** For `ChangeRequestUser.fromBackend`. */
export type ChangeRequestActor = Answer<typeof nodes.actor>

export interface PendingChangeRequest extends ChangeRequestSummary {
  requestedByUser: ChangeRequestActor | null
  comment: string | null
  /** By type. */
  payload: unknown
}

export interface ChangeRequestInfo extends ChangeRequestSummary {
  openedSequenceNo: number | null
  /** Present once it is closed. */
  closedSequenceNo: number | null
}

export interface CoDriverChangeRequest extends ChangeRequestInfo {
  requestedByUser: ChangeRequestActor | null
  payload: { vehicle: unknown; eldEvents: unknown }
  responseComment: string | null
}

export interface DVIROperations {
  /** The driver's last so many reports, and their vehicles, each once. */
  getDVIRsByUser(
    accessToken: string,
    driverId: string,
    last: number,
  ): Promise<{ vehicles: VehicleNode[]; dvirs: DVIRResult[] }>
  getDVIRsByVehicle(accessToken: string, vehicleId: string, last: number): Promise<DVIRResult[]>
  getDVIR(accessToken: string, dvirId: string): Promise<DVIRResult>
  /** Takes the form that `DVIR.toBackendCreate` gives. */
  createDVIR(accessToken: string, input: object): Promise<{ id: string; version: number }>
  /** Takes the form that `DVIR.toBackendUpdate` gives. */
  updateDVIR(
    accessToken: string,
    input: object,
  ): Promise<{ id: string; version: number; status: string }>
}

/** For `DVIR.fromBackend`. */
export interface DVIRResult {
  id: string
  [field: string]: unknown
}

export interface TripWorkflowOperations {
  getTripWorkflowSummaries(accessToken: string): Promise<{
    pendingTripWorkflows: TripWorkflowNode[]
    activeTripWorkflowId: string | null
    defaultTripWorkflowId: string | null
  }>
  getTripWorkflowSummaryById(
    accessToken: string,
    workflowId: string,
    options?: { includeEvents?: boolean },
  ): Promise<TripWorkflowNode>
  /** The events are those after the one with the hash. */
  getTripWorkflowChangesById(
    accessToken: string,
    workflowId: string,
    sinceHash: string | null,
    options?: { includeEvents?: boolean },
  ): Promise<TripWorkflowNode>
  /** Parents come before children; gives the status of the workflow. */
  saveTripWorkflowEvents(
    accessToken: string,
    workflowId: string,
    headHash: string | null,
    events: readonly object[],
  ): Promise<string>
  respondToTripWorkflowRequest(
    accessToken: string,
    workflowId: string,
    accepted: boolean,
    comment: string | null,
  ): Promise<string>
}

/** Holds what the operation asks for. */
export interface TripWorkflowNode {
  id: string
  status: string
  created_at: string | null
  should_start_at: string | null
  is_default?: boolean | null
  head_event_hash?: string | null
  drivers?: readonly { status: string | null; driver: DriverSummaryNode | null }[] | null
  requested_config?: TripWorkflowConfigNode | null
  active_config?: TripWorkflowConfigNode | null
  events: readonly object[]
}

export type TripWorkflowConfigNode = Answer<typeof nodes.tripWorkflowConfig>

export interface DocumentOperations {
  /** One page of them. After the first page archived ones come too. */
  getDocumentSchemes(
    accessToken: string,
    carrierId: string,
    after?: string | null,
  ): Promise<{
    documentSchemes: DocumentSchemeNode[]
    /** To go on after; the given one when the page is empty. */
    cursor: string | null
    hasMorePages: boolean
  }>
  getDocumentScheme(accessToken: string, schemeId: string): Promise<DocumentSchemeNode>
  getLastDocuments(accessToken: string, last: number): Promise<DocumentResult[]>
  getDocumentById(accessToken: string, documentId: string): Promise<DocumentResult | null>
  /**
   * Takes the form that `Document.toBackendCreate` gives. The files are local paths by the place in
   * `responses` that they belong to, such as "2.value".
   */
  createDocument(
    accessToken: string,
    input: object,
    files: Readonly<Record<string, string>>,
  ): Promise<{ id: string; version: number; responses: unknown }>
  /** Gives a temporary file. */
  getDocumentImage(accessToken: string, fileId: string): Promise<{ path: string }>
}

/** For `DocumentScheme.fromBackend`. */
export type DocumentSchemeNode = Answer<typeof nodes.documentScheme>

/** For `Document.fromBackend`. */
export interface DocumentResult {
  id: string
  version: number
  created_at: string | null
  updated_at: string | null
  scheme_id: string
  category: string | null
  title: string | null
  description: string | null
  icon: string | null
  latitude: number | null
  longitude: number | null
  logger_id?: string
  vehicle_id?: string
  vehicle_odometer: number | null
  responses: unknown
}

export interface ReportOperations {
  /** Gives the file's id. */
  uploadFileAtPath(accessToken: string, path: string): Promise<string>
  /** Takes the form that `Report.toBackend` gives; gives the report's id. */
  createReport(accessToken: string, report: object): Promise<string>
  /** Gives the id of the transaction, if there is one. */
  sendReportToFMCSA(
    accessToken: string,
    reportId: string,
    protocol: 'fmcsa-web-services' | 'fmcsa-email',
  ): Promise<string | null>

  /** These three neither wait their turn nor cause events; they give the id of the diagnostics. */
  saveClientDiagnosticsForUser(accessToken: string, report: ClientDiagnostics): Promise<string>
  saveClientDiagnosticsForAppInstall(
    appInstall: AppInstall,
    report: ClientDiagnostics,
  ): Promise<string>
  saveClientDiagnosticsWithoutCredentials(report: ClientDiagnostics): Promise<string>
}

export interface ClientDiagnostics {
  createdTime: Temporal.Instant
  /** The last event that the crash reporter sent. */
  lastSentryEvent: unknown
  logs: readonly string[]
}
