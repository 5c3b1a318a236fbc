/*
 * Generates the report for a typed date and prints the resulting output file as selectable text.
 * The date goes from the field to generateReports, its daily reports go to writeOutputFile, and
 * the text ends up in the result state. Errors take the same path to the screen.
 */
import { generateReports } from 'app/actions/dotInspection'
import { toError } from 'app/core/errors'
import { writeOutputFile } from 'app/models/reports/writeOutputFile'
import { Button } from 'app/ui/components/Button'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useAppDispatch } from 'app/ui/hooks/store'
import { Colors, CommonStyles, fontSizes } from 'app/ui/theme'
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'

/** Shows the output file of one day, as FMCSA receives it. */
export function DayReport() {
  const dispatch = useAppDispatch()
  // REPORT is enabled only for the shape of a date: 2024-1-5 keeps it disabled, while 2024-01-05
  // enables it. The pattern does not check the calendar.
  const [date, setDate] = useState('')
  const [result, setResult] = useState('')

  const report = async () => {
    try {
      // The typed date takes the place of today, and zero days are asked for besides it.
      const { dailyReports } = await dispatch(generateReports({ today: date, numberOfDays: 0 }))
      // Carriage returns become line feeds so that each record gets its own line on the screen:
      // "A\rB" is drawn as two lines.
      setResult(writeOutputFile(dailyReports, true).replaceAll('\r', '\n'))
    } catch (error) {
      // The message replaces any earlier report, so an old result can't be taken for the new
      // date's.
      setResult(toError(error).message)
    }
  }

  return (
    <>
      <View style={styles.row}>
        <View style={styles.date}>
          <TextInputWithIcon
            aria-label="Date of the report"
            placeholder="YYYY-MM-DD"
            value={date}
            onChangeText={setDate}
            autoCapitalize="none"
            autoCorrect={false}
          />
        </View>
        <Button
          text="REPORT"
          width={90}
          disabled={!/^\d{4}-\d\d-\d\d$/.test(date)}
          onPress={report}
        />
      </View>
      {result !== '' && (
        <Text selectable style={styles.result}>
          {result}
        </Text>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, width: 250 },
  date: { flex: 1 },
  result: {
    ...CommonStyles.robotoMono,
    alignSelf: 'stretch',
    color: Colors.whiteColor,
    fontSize: fontSizes.smallerText10,
  },
})
