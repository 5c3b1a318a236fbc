import { getLogger } from 'app/core/logging'
import { BackendError } from 'app/models/BackendError'
import type { Subject } from './resolvers'

const logger = getLogger('app.services.backend.mock')

export const reports = {
  mutations: {
    create_report(input: object, call) {
      const { db } = call
      const driver = call.driver()
      return { report: db.reports.save({ ...input, id: db.createId(), driver_id: driver.id }) }
    },

    send_report({ report_id }: { report_id: string }, call) {
      const report = call.db.reports.get(report_id)
      if (report?.driver_id !== call.driver().id) throw new BackendError(BackendError.NodeNotFound)
      return { transaction_id: '12345' }
    },

    /** Everybody may send them: they tell why nothing else works. */
    save_client_diagnostics(input: { logs: readonly string[] }, call) {
      call.verifyIfGiven()
      const transaction_id = call.db.createId()
      call.db.append('diagnostics', [{ transaction_id, ...input }])
      logger.debug(`received diagnostics=${transaction_id} with ${input.logs.length} log records`)
      return { transaction_id }
    },
  },
} satisfies Subject
