import { formatInstant } from 'app/core/time/instant'
import type { Credentials } from '../credentials'
import type { HttpClient } from '../HttpClient'
import { mutation } from '../operation'
import { object, optional, text, textOrNumber } from '../selection'
import type { AppInstall } from '../types'

export interface ClientDiagnostics {
  createdTime: Temporal.Instant
  /** The last event that the crash reporter sent. */
  lastSentryEvent: unknown
  logs: readonly string[]
}

/** Doesn't wait its turn or notify listeners. Returns the ID of the diagnostics. */
const saveDiagnostics = mutation(
  'save_client_diagnostics',
  'SaveClientDiagnosticsInput',
  { transaction_id: textOrNumber },
  async (send, credentials: Credentials | null, report: ClientDiagnostics) => {
    const input = {
      created_at: formatInstant(report.createdTime),
      last_sentry_event: report.lastSentryEvent,
      logs: report.logs,
    }
    const { transaction_id } = await send(credentials, input, { throttle: false })
    return String(transaction_id)
  },
)

export const reportOperations = {
  /** Returns the ID of the file. */
  uploadFileAtPath: (client: HttpClient, accessToken: string, path: string) =>
    client.uploadFile(accessToken, path),

  /** `input` is the result of `Report.toBackend`. Returns the ID of the report. */
  createReport: mutation(
    'create_report',
    'CreateReportInput',
    { report: object({ id: text }) },
    async (send, accessToken: string, input: object) => {
      const { report } = await send(accessToken, input)
      return report.id
    },
  ),

  /** Returns the ID of the transaction, or null if there is none. */
  sendReportToFMCSA: mutation(
    'send_report',
    'SendReportInput',
    optional({ transaction_id: textOrNumber }),
    async (
      send,
      accessToken: string,
      reportId: string,
      protocol: 'fmcsa-web-services' | 'fmcsa-email',
    ) => {
      const { transaction_id } = await send(accessToken, { report_id: reportId, protocol })
      return transaction_id === null ? null : String(transaction_id)
    },
  ),

  saveClientDiagnosticsForUser: (
    client: HttpClient,
    accessToken: string,
    report: ClientDiagnostics,
  ) => saveDiagnostics(client, accessToken, report),

  saveClientDiagnosticsForAppInstall: (
    client: HttpClient,
    appInstall: AppInstall,
    report: ClientDiagnostics,
  ) => saveDiagnostics(client, appInstall, report),

  saveClientDiagnosticsWithoutCredentials: (client: HttpClient, report: ClientDiagnostics) =>
    saveDiagnostics(client, null, report),
}
