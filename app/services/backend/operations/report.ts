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

/** Neither waits its turn nor causes events; gives the id of the diagnostics. */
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
  /** Gives the file's id. */
  uploadFileAtPath: (client: HttpClient, accessToken: string, path: string) =>
    client.uploadFile(accessToken, path),

  /** Takes the form that `Report.toBackend` gives; gives the report's id. */
  createReport: mutation(
    'create_report',
    'CreateReportInput',
    { report: object({ id: text }) },
    async (send, accessToken: string, input: object) => {
      const { report } = await send(accessToken, input)
      return report.id
    },
  ),

  /** Gives the id of the transaction, if there is one. */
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
