/*
 * Ties the names of sync resources to the generators that transfer them. Downloads are a list of
 * pairs because their order counts, while uploads are a record in which a handler is found by its
 * name.
 */
import { SyncResources } from 'app/models/syncResources'
import { downloadChangeRequests } from './changeRequests'
import { downloadDocumentSchemes, downloadDocuments, uploadDocuments } from './documents'
import { downloadDailyLogs } from './downloadDailyLogs'
import { downloadTripWorkflows } from './downloadTripWorkflows'
import { downloadDriverProfile, uploadDriverProfile } from './driverProfile'
import { downloadUserDVIRs, downloadVehicleDVIRs, uploadDVIRs } from './dvirs'
import { uploadDailyLogs } from './uploadDailyLogs'
import { uploadDeviceRawData } from './uploadRawData'
import { uploadReports } from './uploadReports'
import { uploadTripWorkflowEvents } from './uploadTripWorkflowEvents'
import { downloadVehicles, uploadVehicles } from './vehicles'

/**
 * The type parameter holds the arguments of a handler, none by default. Downloads are passed an
 * overwrite flag, but a generator without parameters, such as downloadUserDVIRs, fits as well,
 * since TypeScript accepts functions that ignore arguments.
 */
type Handler<A extends unknown[] = []> = (...args: A) => Generator<unknown, unknown>

/** The downloads, in the order in which they run. */
export const downloadHandlers: [resource: string, handler: Handler<[overwrite: boolean]>][] = [
  [SyncResources.DOWNLOAD_DRIVER_PROFILE, downloadDriverProfile],
  [SyncResources.DOWNLOAD_DAILY_LOGS, downloadDailyLogs],
  [SyncResources.DOWNLOAD_VEHICLES, downloadVehicles],
  [SyncResources.DOWNLOAD_USER_DVIRS, downloadUserDVIRs],
  [SyncResources.DOWNLOAD_VEHICLE_DVIRS, downloadVehicleDVIRs],
  [SyncResources.DOWNLOAD_CHANGE_REQUESTS, downloadChangeRequests],
  [SyncResources.DOWNLOAD_TRIP_WORKFLOWS, downloadTripWorkflows],
  [SyncResources.DOWNLOAD_DOCUMENT_SCHEMES, downloadDocumentSchemes],
  [SyncResources.DOWNLOAD_DOCUMENTS, downloadDocuments],
]

/**
 * Each key has to be the resource that its handler uploads, because the types can't tell a swapped
 * pair: all these handlers have the same signature.
 */
export const uploadHandlers: Record<string, Handler> = {
  [SyncResources.UPLOAD_DRIVER_PROFILE]: uploadDriverProfile,
  [SyncResources.UPLOAD_DAILY_LOGS]: uploadDailyLogs,
  [SyncResources.UPLOAD_DVIRS]: uploadDVIRs,
  [SyncResources.UPLOAD_RAW_DATA]: uploadDeviceRawData,
  [SyncResources.UPLOAD_REPORTS]: uploadReports,
  [SyncResources.UPLOAD_VEHICLES]: uploadVehicles,
  [SyncResources.UPLOAD_TRIP_WORKFLOW_EVENTS]: uploadTripWorkflowEvents,
  [SyncResources.UPLOAD_DOCUMENTS]: uploadDocuments,
}
