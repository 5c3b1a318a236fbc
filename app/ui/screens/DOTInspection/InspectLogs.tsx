/*
 * Takes a copy of the driver's prepared reports when it mounts and shows one of them at a time.
 * The copy runs from the oldest day to the newest, so a step to an older day lowers the index.
 * SHARE doesn't use the copy: it asks for the PDF through an action and passes the file's path to
 * the phone's share dialog.
 */
import { withBusyFlag } from 'app/actions/busy'
import { generatePdfReport } from 'app/actions/dotInspection'
import { LogDate } from 'app/models/log/LogDate'
import { shareFile } from 'app/platform/share'
import { backButton } from 'app/ui/components/headerButtons'
import { NavBarShareIcon } from 'app/ui/components/Icons'
import { Screen } from 'app/ui/components/Screen'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Colors } from 'app/ui/theme'
import { useState } from 'react'
import { DayInspection } from './DayInspection'

/** Shows the officer the driver's logs, one day at a time. */
export function InspectLogs({ onFinish }: { onFinish: () => unknown }) {
  const dispatch = useAppDispatch()
  const today = useAppSelector(state => state.dailyLogs.today?.date ?? '')
  const inspection = useAppSelector(state => state.wizard.dotInspection)
  // Keep the reports from when the officer got the phone, even if the logs change.
  const [reports] = useState(() => {
    const { dailyReports = {}, numberOfDaysOfReports = 0 } = inspection ?? {}
    // The filter keeps this date too, so a value of 7 lets through eight days: today and the seven
    // before it.
    const firstDate = LogDate.offset(today, -numberOfDaysOfReports)
    return Object.values(dailyReports)
      .filter(({ date }) => date >= firstDate)
      .sort((a, b) => (a.date < b.date ? -1 : 1))
  })
  // Starts at the newest day. Eight reports give index 7; no reports give -1, which finds no
  // report, so the screen stays empty below its header.
  const [index, setIndex] = useState(reports.length - 1)
  const { prompt, attempt } = useNotice()

  const share = () =>
    attempt(async () => {
      // The path exists only after this resolves. If the PDF fails, the error goes to attempt and
      // the share dialog doesn't open.
      const path = await dispatch(withBusyFlag('GENERATING PDF', generatePdfReport()))
      await shareFile({
        path,
        type: 'application/pdf',
        title: 'Share Report',
        subject: 'Korvanta Report',
      })
    })

  // The key on DayInspection makes React mount a new one for each day, so no state carries over
  // from the day before. At either end of the list the matching callback is undefined.
  return (
    <Screen
      header={{
        left: { ...backButton(onFinish), text: 'DONE' },
        title: 'INSPECT LOGS',
        right: {
          text: 'SHARE',
          icon: <NavBarShareIcon />,
          color: Colors.goldColor,
          onPress: share,
        },
      }}
    >
      {reports[index] && (
        <DayInspection
          key={index}
          report={reports[index]}
          isToday={reports[index].date === today}
          onOlder={index > 0 ? () => setIndex(index - 1) : undefined}
          onNewer={index < reports.length - 1 ? () => setIndex(index + 1) : undefined}
        />
      )}
      {prompt}
    </Screen>
  )
}
