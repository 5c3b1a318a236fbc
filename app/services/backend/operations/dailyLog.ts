import { isDate } from 'app/core/time/days'
import { ELD_VERSION } from '../constants'
import { FILE_TIMEOUT } from '../HttpClient'
import { mutation, query } from '../operation'
import { array, isRecord, json, list, object, on, optional, text } from '../selection'

export const dailyLogOperations = {
  /** Returns the latest logs changed after the sequence number, for `DailyLog.fromBackend`. */
  getDailyLogs: query(
    '$last: Int, $since_sequence_no: Int',
    {
      ...optional({ app_install: object({ install_id: text }) }),
      viewer: on('Driver', {
        id: text,
        ...optional({ locked_to_app_install: object({ install_id: text }) }),
        daily_logs: object(
          // Don't leave out invalid logs, because the caller has to notice and handle them.
          { nodes: { ...list({ id: text, date: text, payload: json }), ...array } },
          'daily_logs(last: $last, since_sequence_no: $since_sequence_no)',
        ),
      }),
    },
    async (ask, accessToken: string, last?: number | null, sinceSequenceNo?: number | null) => {
      const variables = { last: last ?? undefined, since_sequence_no: sinceSequenceNo ?? undefined }
      // The complete logs of two weeks are more than a megabyte.
      const answerTimeout = sinceSequenceNo ? undefined : FILE_TIMEOUT
      const { app_install, viewer } = await ask(accessToken, variables, { answerTimeout })
      const holder = viewer.locked_to_app_install?.install_id
      return {
        logs: viewer.daily_logs.nodes.map(readPayload),
        isLockedToAppInstall: holder !== undefined && holder === app_install?.install_id,
      }
    },
  ),

  /** Fails with StaleOperation if the logs on the backend have changed in the meantime. */
  updateDailyLogs: mutation(
    'update_daily_logs',
    'UpdateDailyLogsInput',
    { driver: object({ id: text }) },
    async (
      send,
      accessToken: string,
      logs: readonly object[],
      events: readonly object[],
      hosSnapshot: object | null,
    ) => {
      const input = { events, logs, hos_snapshot: hosSnapshot, eld_version: ELD_VERSION }
      await send(accessToken, input)
    },
  ),
}

/** Returns the payload of a log. Keeps the date even if the rest is invalid. */
function readPayload(node: unknown): { date?: unknown } {
  if (!isRecord(node)) return {}
  const payload = isRecord(node.payload) ? node.payload : {}
  return isDate(node.date) ? { ...payload, date: node.date } : payload
}
