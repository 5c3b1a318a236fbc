/*
 * Lets the driver pick a time of day and resolves it to an instant in the log. A pick with at most
 * one candidate is reported at once, while one with several is reported only after the driver has
 * chosen in the prompt. The parent owns the time, and only the open correction is kept here.
 */
import { formatPattern } from 'app/core/time/pattern'
import type { ConvertedDailyLog } from 'app/models/log/dailyLogUtils'
import {
  checkTimeValidity,
  isDaylightTime,
  TimeCorrectionType,
  TimeOfDayPattern,
} from 'app/models/log/eventEdits'
import { SimpleLineIcon } from 'app/ui/components/GlyphIcons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { DatePicker } from 'app/ui/forms/DatePicker'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { type Correction, TimeCorrection } from './TimeCorrection'

interface TimeFieldProps {
  log: ConvertedDailyLog
  time: Temporal.Instant | null
  /** Receives null if the picked time doesn't exist in the log. */
  onPick: (time: Temporal.Instant | null) => void
}

/** Asks for a time of day, and finds out when in the log that is. */
export function TimeField({ log, time, onPick }: TimeFieldProps) {
  const [correction, setCorrection] = useState<Correction | null>(null)

  const pick = (picked: string) => {
    const { type, candidates } = checkTimeValidity(picked, log)
    // 1:30 am on the day the clocks go back has two candidates, so the parent keeps its former
    // time until one is chosen. An empty list gives null.
    if (candidates.length < 2) onPick(candidates.at(0)?.toInstant() ?? null)
    // A single candidate can need an explanation too, for example after a move of one second. It
    // has then already been reported.
    if (type !== TimeCorrectionType.None) setCorrection({ picked, type, candidates })
  }

  // The time is shown in the log's time zone, which can differ from that of the phone.
  return (
    <TitledBlock title={time && isDaylightTime(time, log) ? 'TIME (DST)' : 'TIME'}>
      <DatePicker
        mode="time"
        format={TimeOfDayPattern}
        value={time && formatPattern(time.toZonedDateTimeISO(log.timezone), TimeOfDayPattern)}
        timezone={log.timezone}
        placeholder="Select"
        iconComponent={
          <View style={styles.icon}>
            <SimpleLineIcon name="clock" size={14 * scaleFactor} color={Colors.offWhiteColor} />
          </View>
        }
        style={styles.field}
        onDateChange={pick}
      />
      <TimeCorrection
        correction={correction}
        onClose={chosen => {
          setCorrection(null)
          // OK brings no time, and the one reported by pick stays.
          if (chosen) onPick(chosen.toInstant())
        }}
      />
    </TitledBlock>
  )
}

const styles = StyleSheet.create({
  field: { height: 44 * scaleFactor },
  icon: { width: 20 * scaleFactor, alignItems: 'center' },
})
