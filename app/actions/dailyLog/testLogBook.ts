/*
 * Sets up a real store on a real database, so that tests can compare what the store shows with
 * what the stored events yield. The carrier is saved first, because the user refers to its id, and
 * both enter the store only once they have one.
 */
import { SET_CARRIER, SET_USER } from 'app/actions/profileActionTypes'
import { dailyLogReducer } from 'app/models/dailyLogReducer'
import { Carrier, type DailyLog, User } from 'app/models/ModelRegistry'
import { AppDatabase } from 'app/services/localStorage/AppDatabase'
import { saveCarrier, saveUser } from 'app/services/localStorage/accounts'
import { getDailyLogEventsSinceSequenceNo } from 'app/services/localStorage/dailyLogs'
import type { Services } from 'app/services/types'
import { createAppStore } from 'app/store'

/** A store and a database with one driver and no logs yet, for tests. */
export async function openLogBook(
  carrierValues: ConstructorParameters<typeof Carrier>[0] = {},
  path = `${crypto.randomUUID()}.db`,
) {
  const db = new AppDatabase(path)
  await db.initialize()
  // The database is the only service here; an action that needs another one finds it undefined.
  const store = createAppStore({ db } as Services)
  const carrier = await db.dispatch(
    saveCarrier(new Carrier({ name: 'Lone Star', timezone: 'America/Chicago', ...carrierValues })),
  )
  const user = await db.dispatch(
    saveUser(new User({ firstName: 'Ann', lastName: 'Lee', carrierId: carrier.id })),
  )
  store.dispatch({ type: SET_CARRIER, carrier })
  // Only the store's copy is logged in; the saved row and the returned `user` are not.
  store.dispatch({ type: SET_USER, user: user.clone({ isLoggedIn: true }) })

  const getEvents = () => db.dispatch(getDailyLogEventsSinceSequenceNo(user.id!, 0))
  return {
    db,
    carrier,
    user,
    dispatch: store.dispatch,
    getState: store.getState,
    // Reads the store on each call, so that a test sees later changes, too.
    getLogs: () => store.getState().dailyLogs.all,
    getEvents,
    /** The logs as the stored events alone make them. */
    rebuildLogs: async () => (await getEvents()).reduce<readonly DailyLog[]>(dailyLogReducer, []),
  }
}
