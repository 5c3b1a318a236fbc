/*
 * Draws meters, dials, a break marker and paged content with sample values, including both ends of
 * the meter's range. A single dial moves: its timer updates state that is local to it. The dials
 * share one set of size props, spread before the props that differ.
 */
import { CircularMeter } from 'app/ui/components/CircularMeter'
import { Dial } from 'app/ui/components/Dial'
import { LaunchScreen } from 'app/ui/components/LaunchScreen'
import { PagedView } from 'app/ui/components/PagedView'
import { BreakMarker } from 'app/ui/log/BreakMarker'
import { bold, Colors, CommonStyles } from 'app/ui/theme'
import { useEffect, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Section, Specimens } from './Specimens'

const { drivingNormal, drivingWarning, drivingViolation, offDuty } = Colors.dutyStatusColors

export function DialSection() {
  // The two passes over `reverseColor` end up in one flat list of ten meters, so a key needs both
  // parts: `90 false` and `90 true`. The break marker lies over a meter of 120 with a padding of
  // 30 on each side, which makes 180, the marker's own width and height. Change these together, or
  // the centers no longer match.
  return (
    <Section title="Dials and pages">
      <Specimens name="CircularMeter 0, 90, 180, 300, 360; then reverseColor" row>
        {[false, true].flatMap(reverseColor =>
          [0, 90, 180, 300, 360].map(value => (
            <CircularMeter
              key={`${value} ${reverseColor}`}
              width={56}
              height={56}
              strokeWidth={6}
              value={value}
              meterColor={drivingNormal}
              fadeColor={Colors.circleFadeColor}
              reverseColor={reverseColor}
            />
          )),
        )}
      </Specimens>
      <Specimens name="Dial" row>
        <Dial {...dial} value={90} text="8:15" color={drivingNormal} />
        <Dial {...dial} value={320} text="0:45" color={drivingWarning} />
        <Dial {...dial} value={359} text="0:01" color={drivingViolation} />
        <RunningDial />
      </Specimens>
      <Specimens name="BreakMarker, 8 of 14 hours" row>
        <View>
          <View style={styles.marked}>
            <CircularMeter
              width={120}
              height={120}
              strokeWidth={8}
              value={120}
              meterColor={offDuty}
              fadeColor={Colors.circleFadeColor}
              roundEnd
            />
          </View>
          <View style={StyleSheet.absoluteFill}>
            <BreakMarker
              width={180}
              height={180}
              dialDiam={120}
              dialStrokeWidth={8}
              markerExtraLength={4}
              markerColor={Colors.yellowColor}
              breakTime={8}
              dutyShiftLength={14}
            />
          </View>
        </View>
      </Specimens>
      <Specimens name="PagedView">
        <View style={styles.pages}>
          <PagedView indicatorOpacity={0} indicatorBorderColor={Colors.backgroundColor}>
            {['First page', 'Second page', 'Third page'].map(text => (
              <View key={text} style={[CommonStyles.verticalContainer, styles.page]}>
                <Text style={CommonStyles.sansSemibold}>{text}</Text>
              </View>
            ))}
          </PagedView>
        </View>
      </Specimens>
      <Specimens name="LaunchScreen">
        <View style={styles.launch}>
          <LaunchScreen />
        </View>
      </Specimens>
    </Section>
  )
}

/** Advances ten times a second. Nothing else is redrawn. */
function RunningDial() {
  const [value, setValue] = useState(0)
  useEffect(() => {
    // The effect runs once per mount and sees the `value` of the first render, 0, so the update
    // must start from `last`. After 359 comes 0, and a full turn takes about 36 seconds.
    const timer = setInterval(() => setValue(last => (last + 1) % 360), 100)
    return () => clearInterval(timer)
  }, [])
  // A press resets the count but not the timer, so the next tick, at most about 100 ms later,
  // shows 1.
  return <Dial {...dial} value={value} text={`${value}°`} onPress={() => setValue(0)} />
}

/**
 * Read when the components render, after the module has run, so it can stand below them.
 */
const dial = {
  diameter: 100,
  strokeWidth: 8,
  textStyle: bold(20),
}

const styles = StyleSheet.create({
  marked: { padding: 30 },
  pages: { height: 120, backgroundColor: Colors.goldColor },
  page: { flex: 1 },
  launch: { height: 240, overflow: 'hidden' },
})
