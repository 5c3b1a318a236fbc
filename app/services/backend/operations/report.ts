import { formatInstant } from 'app/core/time/instant'
import type { Credentials } from '../credentials'
import { documents } from '../documents'
import type { HttpClient } from '../HttpClient'
import type { ClientDiagnostics, ReportOperations } from '../types'

export function reportOperations(client: HttpClient): ReportOperations {
  async function saveDiagnostics(credentials: Credentials | null, report: ClientDiagnostics) {
    const input = {
      created_at: formatInstant(report.createdTime),
      last_sentry_event: report.lastSentryEvent,
      logs: report.logs,
    }
    const { transaction_id } = await client.mutate(
      credentials,
      documents.saveClientDiagnostics,
      input,
      { throttle: false },
    )
    return String(transaction_id)
  }

  return {
    uploadFileAtPath: (accessToken, path) => client.uploadFile(accessToken, path),

    async createReport(accessToken, input) {
      const { report } = await client.mutate(accessToken, documents.createReport, input)
      return report.id
    },

    async sendReportToFMCSA(accessToken, reportId, protocol) {
      const input = { report_id: reportId, protocol }
      const { transaction_id } = await client.mutate(accessToken, documents.sendReport, input)
      return transaction_id === null ? null : String(transaction_id)
    },

    saveClientDiagnosticsForUser: saveDiagnostics,
    saveClientDiagnosticsForAppInstall: saveDiagnostics,
    saveClientDiagnosticsWithoutCredentials: report => saveDiagnostics(null, report),
  }
}
