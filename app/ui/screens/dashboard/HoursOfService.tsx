/*
 * Draws a screen section with a button for the duty status, the notices that apply, and a row of
 * small dials. All values come from the store's `hos`, which may be missing: the notices and the
 * break mark are then left out, but `getDials` is still called, so the row doesn't depend on it.
 * `SmallLimit` works out its own size from the window and gets the break mark only for the duty
 * shift.
 */
import { DutyStatus } from 'app/models/log/dailyLogConstants'
import { Button } from 'app/ui/components/Button'
import { Dial } from 'app/ui/components/Dial'
import { ChevronRightIcon } from 'app/ui/components/Icons'
import { Spacer } from 'app/ui/components/Spacer'
import { useDimensions } from 'app/ui/hooks/dimensions'
import { useAppSelector } from 'app/ui/hooks/store'
import { BreakMarker } from 'app/ui/log/BreakMarker'
import { colorsByDutyStatus } from 'app/ui/log/DutyStatusButton'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, CommonStyles, Scaling, scaleFactor, semibold } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { formatHours } from './DutyCycleInfo'
import { getDutyStatus } from './DutyStatusPanel'
import { DialType, getBreakMark, getBreakNotice, getDials, type HosDial } from './dialValues'

/** Shows the duty status, which a press changes, and all limits in one row. */
export function HoursOfService({ onDutyStatus }: { onDutyStatus: () => unknown }) {
  const hos = useAppSelector(state => state.violations.hos)
  // The status text can contain a line break, which the button replaces with a space to keep the
  // text on one line.
  const dutyStatus = useAppSelector(getDutyStatus)
  const notice = hos && getBreakNotice(hos)
  return (
    <View style={screenStyles.column}>
      <Text style={screenStyles.centeredText}>Tap to Change Duty Status</Text>
      <View style={styles.centered}>
        <Button
          text={DutyStatus._toString(dutyStatus).replace('\n', ' ')}
          width={280 * scaleFactor}
          height={44 * scaleFactor}
          fontSize={Scaling.fontSizes.normalText}
          bgColor={colorsByDutyStatus[dutyStatus]}
          textColor={Colors.backgroundColor}
          rightIcon={<ChevronRightIcon />}
          onPress={onDutyStatus}
        />
      </View>
      <Text style={styles.note}>
        *On Duty Driving will occur automatically if you drive above 5 mph.
      </Text>
      <Spacer height={scaleFactor} color={Colors.dividerColor} />
      {hos?.ruleSet.isExempt && (
        <Text style={screenStyles.centeredText}>EXEMPT FROM HOS RULES</Text>
      )}
      {notice && (
        <Text style={[screenStyles.centeredText, { color: notice.color }]}>{notice.text}</Text>
      )}
      <View style={styles.dials}>
        {getDials(hos).map(dial => (
          <SmallLimit
            key={dial.type}
            dial={dial}
            breakMark={hos && dial.type === DialType.DutyShift ? getBreakMark(hos) : null}
          />
        ))}
      </View>
    </View>
  )
}

/**
 * `breakMark` is null for every dial but the one of the duty shift, and for that one too while
 * `hos` is missing.
 */
interface SmallLimitProps {
  dial: HosDial
  breakMark: ReturnType<typeof getBreakMark>
}

/** Shows a limit in a dial so small that four fit in a row. Its ring only has room for the time. */
function SmallLimit({ dial, breakMark }: SmallLimitProps) {
  const window = useDimensions()
  // Taking the shorter side keeps the dials the same size when the window's width and height swap.
  // The cap stops them from growing on large screens.
  const side = Math.min(window.width, window.height, 420 * scaleFactor)
  // A quarter of the side is one dial's share, and the icon takes 7.5% of it. The maximum of 18
  // only counts once the side exceeds 960.
  const iconSize = Math.min(18, (0.075 * side) / 4)
  const margin = iconSize + 6
  // Four dials and five margins fill the side. With a side of 390, the icon is 7.3 and the margin
  // 13.3, which leaves (390 - 66.6) / 4, rounded down to 80. Each limit is then 93.3 wide, so four
  // take 373.3 and fit.
  const diameter = Math.floor((side - 5 * margin) / 4)
  const strokeWidth = Math.max(4, 0.04 * diameter)
  // The marker's square reaches one margin past the dial on each side, which leaves room for the
  // icon outside the ring. It has to be shifted by the same `-margin` to the left and top, or its
  // center would no longer match the dial's.
  const size = diameter + 2 * margin
  // An unknown `remaining` (null) shows as dashes, while a negative one is raised to 0, so an
  // exceeded limit never shows a negative time.
  const { title, color, fadeColor, value, remaining } = dial
  return (
    <View style={[styles.limit, { width: diameter + margin }]}>
      <Text maxFontSizeMultiplier={largestTitle} style={styles.title}>
        {title.replace(beforeName, '\n')}
      </Text>
      <View style={{ width: diameter, height: diameter, margin: margin / 2 }}>
        <Dial
          diameter={diameter}
          strokeWidth={strokeWidth}
          value={value}
          color={color}
          fadeColor={fadeColor}
          text={remaining === null ? '-:--' : formatHours(Math.max(0, remaining))}
          textStyle={[styles.time, { color, fontSize: Math.floor(0.3 * diameter) }]}
        />
        {breakMark && (
          <View pointerEvents="none" style={[styles.marker, { left: -margin, top: -margin }]}>
            <BreakMarker
              {...breakMark}
              width={size}
              height={size}
              dialDiam={diameter}
              dialStrokeWidth={strokeWidth}
              markerExtraLength={2}
              iconSize={iconSize}
            />
          </View>
        )}
      </View>
      <Text maxFontSizeMultiplier={largestTitle} style={styles.title}>
        TIME REMAINING
      </Text>
    </View>
  )
}

/**
 * Matches the space between the allowed hours and the limit's name. A line break there keeps titles
 * from running into each other.
 */
const beforeName = / (?=Driving|On Duty|Next)/

/** The largest text scale of the titles. Larger ones would run into each other. */
const largestTitle = 1.3

/**
 * The row stretches its limits to equal height, and `flex-end` in `limit` moves their content to
 * the bottom. This keeps the dials level even if one title has more lines than another.
 */
const styles = StyleSheet.create({
  centered: { alignItems: 'center' },
  note: { ...screenStyles.hint, textAlign: 'center', fontSize: Scaling.fontSizes.smallText },
  dials: { flexDirection: 'row', justifyContent: 'center' },
  limit: { alignItems: 'center', justifyContent: 'flex-end' },
  title: { ...semibold('smallerText9'), textAlign: 'center' },
  time: CommonStyles.sansBold,
  marker: { position: 'absolute' },
})
