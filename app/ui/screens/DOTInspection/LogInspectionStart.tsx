/*
 * Lets the driver choose 7 or 14 past days, prepares the reports for them and for today, and then
 * moves on through onBegin. The order of the steps matters: the number of days and the reports
 * must be in the store before the next screen mounts, because that screen copies them once. The
 * PDF is started last and runs on in the background.
 */
import {
  generatePdfReport,
  generateReports,
  setNumberOfDaysOfReports,
} from 'app/actions/dotInspection'
import { getLogger } from 'app/core/logging'
import { Button } from 'app/ui/components/Button'
import { HexagonButton } from 'app/ui/components/HexagonButton'
import { cancelButton } from 'app/ui/components/headerButtons'
import { Images } from 'app/ui/components/Images'
import { Screen } from 'app/ui/components/Screen'
import { SegmentedChoice } from 'app/ui/components/SegmentedChoice'
import { useNotice } from 'app/ui/components/useNotice'
import { useWindowShape } from 'app/ui/hooks/dimensions'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, Scaling, scaleFactor, semibold } from 'app/ui/theme'
import { useState } from 'react'
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native'

const logger = getLogger('app.ui.screens.DOTInspection.LogInspectionStart')

/**
 * The values count past days only. Today comes on top, so 7 prepares eight days and 14 prepares
 * fifteen.
 */
const periods = [
  { value: 7, text: '7 DAYS + TODAY', subText: '(UNITED STATES)' },
  { value: 14, text: '14 DAYS + TODAY', subText: '(CANADA)' },
]

interface LogInspectionStartProps {
  onCancel: () => unknown
  onBegin: () => unknown
}

/** Asks how many days to inspect, before the driver hands the phone to the officer. */
export function LogInspectionStart({ onCancel, onBegin }: LogInspectionStartProps) {
  const dispatch = useAppDispatch()
  // Undefined while there is no log for today. The BEGIN INSPECTION button is disabled then, and
  // begin relies on that when it asserts that today is set.
  const today = useAppSelector(state => state.dailyLogs.today?.date)
  const { isLandscape, isSmallScreen } = useWindowShape()
  // Both conditions must hold. The hexagon then shrinks from 95 to 64 and the text moves beside
  // it, which saves height.
  const isCompact = isLandscape && isSmallScreen
  const [numberOfDays, setNumberOfDays] = useState(7)
  const { prompt, attempt } = useNotice()

  const begin = () =>
    attempt(async () => {
      logger.debug(`Preparing contents for viewing for past ${numberOfDays} days and today`)
      // InspectLogs works out its first date from the number in the store, so this can't wait
      // until after onBegin.
      dispatch(setNumberOfDaysOfReports(numberOfDays))
      // If this rejects, onBegin is skipped and the driver stays on this screen, where attempt
      // deals with the error.
      await dispatch(generateReports({ today: today!, numberOfDays, includeMissingDays: true }))
      // Must follow the await above. InspectLogs reads the reports just once, so if it opened
      // earlier it would keep showing an incomplete list.
      onBegin()
      // Don't wait for the PDF here, because not every officer wants it. SHARE waits for it.
      dispatch(generatePdfReport()).catch(() => {})
    })

  return (
    <Screen header={{ left: cancelButton(onCancel), title: 'LOG INSPECTION\nMODE' }}>
      <ScrollView contentContainerStyle={[screenStyles.column, styles.centered]}>
        <SegmentedChoice
          title="Number of days to inspect?"
          choices={periods}
          chosen={numberOfDays}
          onChange={setNumberOfDays}
        />
        <View style={[styles.handOver, isCompact && styles.row]}>
          <HexagonButton
            width={(isCompact ? 64 : 95) * scaleFactor}
            bgColor={Colors.darkGrayColor}
            disabled
            aria-hidden
            block={<Shield size={isCompact ? 48 : 72} />}
          />
          <Text style={[styles.text, isCompact && styles.beside]}>
            Please hand your phone to the officer to begin the inspection.
          </Text>
        </View>
        <Button
          text="BEGIN INSPECTION"
          width={290 * scaleFactor}
          height={48 * scaleFactor}
          fontSize={Scaling.fontSizes.largeText}
          disabled={!today}
          onPress={begin}
        />
      </ScrollView>
      {prompt}
    </Screen>
  )
}

const Shield = ({ size }: { size: number }) => (
  <Image source={Images.ShieldCheck} style={{ width: size, height: size, resizeMode: 'contain' }} />
)

/**
 * The row and beside styles apply only to the compact layout. They come second in their style
 * arrays, so their values win: beside turns centered text into left-aligned text.
 */
const styles = StyleSheet.create({
  centered: { flexGrow: 1, alignItems: 'center', gap: 24 * scaleFactor },
  handOver: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 16 * scaleFactor },
  row: { flexDirection: 'row' },
  text: { ...semibold('largeText'), textAlign: 'center' },
  beside: { flexShrink: 1, textAlign: 'left' },
})
