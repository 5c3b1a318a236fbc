/*
 * Builds a store on a new database and puts a carrier and a logged-in driver into both, without
 * drawing any screens. The carrier is saved first because the user refers to its id. Afterwards,
 * `getLogs` shows the logs in the store, while `rebuildLogs` derives them from the events in the
 * database, so that a test can compare the two.
 */
import { SET_CARRIER, SET_USER } from 'app/actions/profile/types'
import { take } from 'app/core/tasks'
import { dailyLogReducer } from 'app/models/log/dailyLogReducer'
import { Carrier, type DailyLog, User } from 'app/models/ModelRegistry'
import { AppDatabase } from 'app/services/localStorage/AppDatabase'
import { saveCarrier, saveUser } from 'app/services/localStorage/accounts'
import { getDailyLogEventsSinceSequenceNo } from 'app/services/localStorage/dailyLogs'
import { createAppStore } from 'app/store'
import type { Services } from 'app/types'

export type LogBook = Awaited<ReturnType<typeof openLogBook>>

/** Opens a store and a database with one driver, who has no logs yet. */
export async function openLogBook(
  carrierValues: ConstructorParameters<typeof Carrier>[0] = {},
  services: Partial<Services> = {},
) {
  // A random name keeps log books that are open at the same time apart.
  const db = new AppDatabase(`${crypto.randomUUID()}.db`)
  await db.initialize()
  const store = createAppStore({ ...services, db } as Services)
  const { dispatch, getState } = store
  const carrier = await db.dispatch(
    saveCarrier(new Carrier({ name: 'Lone Star', timezone: 'America/Chicago', ...carrierValues })),
  )
  const user = await db.dispatch(
    saveUser(new User({ firstName: 'Ann', lastName: 'Lee', carrierId: carrier.id })),
  )
  dispatch({ type: SET_CARRIER, carrier })
  dispatch({ type: SET_USER, user: user.clone({ isLoggedIn: true }) })

  const actionTypes: string[] = []
  // The saga starts after the carrier and the user are set, so the list doesn't contain those two
  // actions.
  store.runSaga(function* noteActions() {
    while (true) actionTypes.push((yield* take(() => true)).type)
  })

  const getEvents = () => db.dispatch(getDailyLogEventsSinceSequenceNo(user.id!, 0))
  return {
    db,
    store,
    dispatch,
    getState,
    /** The types of all actions so far. */
    actionTypes,
    getLogs: () => getState().dailyLogs.all,
    getEvents,
    /** Returns the logs that result from the stored events alone. */
    rebuildLogs: async () => (await getEvents()).reduce<readonly DailyLog[]>(dailyLogReducer, []),
  }
}
