import { setCurrentDutyStatus } from 'app/actions/eld'
import type { DailyLog } from 'app/models/ModelRegistry'
import type { Dispatch } from 'app/types'

/** Changes the duty status. The note, such as "note 1", identifies the change. */
export const work = ({ dispatch }: { dispatch: Dispatch }, note: string, status = 4) =>
  dispatch(setCurrentDutyStatus(status, true, note, 'Depot'))

export const getNotes = (logs: readonly DailyLog[]) =>
  logs
    .flatMap(log => log.activeEldEvents)
    .map(({ annotation }) => annotation)
    .filter(note => note?.startsWith('note'))
