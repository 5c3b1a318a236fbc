/*
 * Builds a list of past days from the store and lets the driver open one, reorder the list or pull
 * to sync. The logs, the change requests and the first sync date go through listEntries, which
 * makes one entry per day, and LogHistoryRow draws each entry. Sorting by issues happens at render
 * time on a copy, so the list by date stays the base for both orders. After a sync, new data comes
 * back through the store selectors and not through the refresh callback.
 */
import { forceSync } from 'app/actions/sync'
import { getLogger } from 'app/core/logging'
import { MaxDaysToSync } from 'app/models/log/dailyLogConstants'
import { calculatePendingIssues } from 'app/models/log/dailyLogUtils'
import { LogDate } from 'app/models/log/LogDate'
import { SyncResources } from 'app/models/syncResources'
import { hasUnreadMessages } from 'app/reducers/messages'
import type { State } from 'app/types'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { menuButton } from 'app/ui/components/headerButtons'
import { RefreshableList } from 'app/ui/components/RefreshableList'
import { Screen } from 'app/ui/components/Screen'
import { SegmentedChoice } from 'app/ui/components/SegmentedChoice'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useMemo, useState } from 'react'
import { LogHistoryRow } from './LogHistoryRow'

const logger = getLogger('app.ui.screens.logHistory.LogHistory')

/** How many days before today to list. The oldest synced days may be incomplete. */
const logPeriod = MaxDaysToSync - 2

export interface LogHistoryEntry {
  /**
   * Serves as the key into byDate and the change requests, and as the list's row key, so it must
   * be unique within the list.
   */
  date: string
  /** True if there is no log for this date yet. */
  absent: boolean
  /**
   * Also false for a day without a log, so check absent first.
   */
  isSigned: boolean
  /** How many kinds of issues are pending for the log. */
  issueCount: number
}

type SortType = 'sortByDate' | 'sortByPendingIssues'

export interface LogHistoryProps {
  onShowMenu: () => unknown
  onLog: (logDate: string, editable: boolean) => unknown
}

/** Lists past days that the driver can still change, with their signatures and pending issues. */
export function LogHistory({ onShowMenu, onLog }: LogHistoryProps) {
  const dispatch = useAppDispatch()
  const hasUnread = useAppSelector(hasUnreadMessages)
  const dailyLogs = useAppSelector(state => state.dailyLogs)
  const requests = useAppSelector(state => state.changeRequests.byDate)
  // The user can be missing, which makes this undefined. listEntries then returns no days.
  const firstDate = useAppSelector(state => state.user?.minDailyLogSyncDate)
  const isELogging = useAppSelector(state => state.user?.isELogging)
  const [sortType, setSortType] = useState<SortType>('sortByDate')
  const [isRefreshing, setRefreshing] = useState(false)
  const { prompt, attempt } = useNotice()
  // Keeps the same entry objects until one of the three inputs changes. The memoised rows depend
  // on this, because a new object for each render would make every row render again.
  const entries = useMemo(
    () => listEntries(dailyLogs, requests, firstDate),
    [dailyLogs, requests, firstDate],
  )
  // The sum decides whether the sort choice appears at all and is also its badge. For example,
  // days with 2, 0 and 3 issues give 5, and with a sum of 0 the header is left out.
  const issueCount = entries.reduce((sum, entry) => sum + entry.issueCount, 0)

  const refresh = async () => {
    // Drivers without a backend account have nothing to sync.
    if (isELogging) return
    // The indicator must be on before the sync starts and may go off only after the await, or it
    // would vanish while the sync is still running.
    setRefreshing(true)
    await attempt(() => dispatch(forceSync(resources)))
    setRefreshing(false)
  }

  // sortByIssues copies the array first because sort works in place and would reorder the memoised
  // entries. Days that tie keep their order, newest first, since sort is stable. For example, an
  // absent day, a day with 0 issues and a day with 2 issues come out as 2, 0, absent.
  return (
    <Screen header={{ left: menuButton(onShowMenu, hasUnread), title: 'LOG HISTORY' }}>
      <RefreshableList
        data={sortType === 'sortByDate' ? entries : sortByIssues(entries)}
        keyExtractor={entry => entry.date}
        renderItem={({ item }) => <LogHistoryRow entry={item} onLog={onLog} />}
        refreshing={isRefreshing}
        refreshingText="Refreshing..."
        onRefresh={refresh}
        emptyText={`You don't have any logs in the last ${logPeriod} days. Get on the road and keep driving!`}
        emptyIcon={emptyIcon}
        contentContainerStyle={screenStyles.list}
        header={
          issueCount > 0 ? (
            <SegmentedChoice
              title="Sort Log List"
              choices={[
                { value: 'sortByPendingIssues', text: 'BY PENDING ISSUES', badge: issueCount },
                { value: 'sortByDate', text: 'BY DATE' },
              ]}
              chosen={sortType}
              onChange={setSortType}
            />
          ) : undefined
        }
      />
      {prompt}
    </Screen>
  )
}

const emptyIcon = (
  <FontAwesomeIcon name="list-ul" size={32 * scaleFactor} color={Colors.offWhiteColor} />
)

const { DOWNLOAD_CHANGE_REQUESTS, DOWNLOAD_DAILY_LOGS, UPLOAD_DAILY_LOGS } = SyncResources
const resources = [DOWNLOAD_CHANGE_REQUESTS, DOWNLOAD_DAILY_LOGS, UPLOAD_DAILY_LOGS]

/** Returns the listed days, newest first. */
function listEntries(
  { today, byDate }: State['dailyLogs'],
  requests: State['changeRequests']['byDate'],
  firstDate: string | null | undefined,
): LogHistoryEntry[] {
  // Without today's log or a first sync date there is no range to list, so the screen shows its
  // empty text.
  if (!today || !firstDate) return []
  // Age 0 becomes offset -1, so the list starts with yesterday and today is never in it. If
  // logPeriod were 8, the offsets would run from -1 to -8.
  const dates = Array.from({ length: logPeriod }, (_, age) => LogDate.offset(today.date, -age - 1))
  logger.debug(
    `today's log ${today.date}, showing past ${logPeriod} days' logs since ${dates.at(-1)}, min sync date ${firstDate}`,
  )
  // This compares strings, so it needs a date format whose alphabetical order is also the order in
  // time. The comparison is strict: the first sync date itself is left out.
  return dates
    .filter(date => date > firstDate)
    .map(date => {
      // A day without a log still gets an entry, so that its row can offer to create one. A day
      // without change requests passes undefined to calculatePendingIssues.
      const log = byDate[date]
      return log
        ? {
            date,
            absent: false,
            isSigned: log.isSigned,
            issueCount: calculatePendingIssues(log, requests[date]).pendingIssues.length,
          }
        : { date, absent: true, isSigned: false, issueCount: 0 }
    })
}

/** Puts the days with the most issues first, and days without a log last. */
const sortByIssues = (entries: readonly LogHistoryEntry[]) =>
  [...entries].sort((a, b) => b.issueCount - a.issueCount || Number(a.absent) - Number(b.absent))
