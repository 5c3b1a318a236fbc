/*
 * Shows a sentence about handing the driving over, a button for doing so, and a list of the offers
 * that are still open. Nothing is sent from here: the caller supplies the open offers as
 * `pending`, and the button only calls `onApply`. The day's co-driver and the number of open
 * offers together decide both the sentence and whether the button works.
 */
import { parseInstant } from 'app/core/time/instant'
import { formatPattern } from 'app/core/time/pattern'
import type { DailyLogLock } from 'app/models/log/DailyLogParts'
import { getDrivingTimeOffer } from 'app/models/log/drivingTimeLock'
import type { DailyLog } from 'app/models/ModelRegistry'
import { getFullName } from 'app/models/profile/User'
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'

interface CoDriverOfferProps {
  log: DailyLog
  /** Parts of the driving that have already been offered to the co-driver. */
  pending: readonly DailyLogLock[]
  onApply: () => unknown
}

/** Lets the driver offer the driving to the day's co-driver, or shows the pending offers. */
export function CoDriverOffer({ log, pending, onApply }: CoDriverOfferProps) {
  const { coDriver, timezone } = log
  // A missing co-driver must stay null here, because `describe` tells that case apart by comparing
  // the name with null.
  const name = coDriver && getFullName(coDriver)
  // A single open offer blocks the button for the whole event, even if it covers only part of it.
  // With one hour of a four-hour drive pending, the other three can't be offered yet.
  const canApply = coDriver !== null && pending.length === 0
  // Lock times arrive as strings, so they are parsed before being shown in the log's timezone. The
  // pattern has no space before the suffix, giving "4:55am". An undefined time is passed through
  // and renders as nothing.
  const formatTime = (time: string | undefined) =>
    time && formatPattern(parseInstant(time).toZonedDateTimeISO(timezone), 'h:mma')
  return (
    <>
      <Text style={screenStyles.text}>{describe(name, pending.length > 0)}</Text>
      <Button
        text="Apply to Co-Driver"
        width={0}
        height={44 * scaleFactor}
        fontSize={Scaling.fontSizes.normalText}
        bgColor={Colors.listItemColors.background}
        textColor={Colors.goldColor}
        viewStyle={!canApply && styles.dimmed}
        rightIcon={<FontAwesomeIcon name="exchange" size={Scaling.fontSizes.largeText} />}
        disabled={!canApply}
        onPress={onApply}
      />
      {pending.length > 0 && (
        <TitledBlock title="PENDING DRIVING TIME TRANSFERS" titleMarginBottom={4 * scaleFactor}>
          {pending.map(lock => {
            // The times come from the offer stored with the lock, whereas `findPendingTransfers`
            // selects locks by their own start and end times.
            const { drivingStartTime, drivingEndTime } = getDrivingTimeOffer(lock)
            return (
              <View key={lock.instanceId} style={styles.transfer}>
                <Text style={styles.times}>
                  {formatTime(drivingStartTime)}
                  {'  '}
                  <FontAwesomeIcon name="long-arrow-right" />
                  {'  '}
                  {formatTime(drivingEndTime)}
                </Text>
                <Text style={screenStyles.text}>{name}</Text>
              </View>
            )
          })}
        </TitledBlock>
      )}
    </>
  )
}

function describe(name: string | null, isPending: boolean) {
  // This case comes before the pending one, so a log without a co-driver gets this text whatever
  // `pending` holds. It also guarantees that the sentences below have a name to insert.
  if (name === null) {
    return 'You cannot apply this driving time to a co-driver, because you did not have a co-driver in your trip configuration for this day.'
  }
  return isPending
    ? `You applied this driving time event to your co-driver ${name}. ${name} has not reviewed your request yet.`
    : 'Was this driving time actually by a co-driver?'
}

const styles = StyleSheet.create({
  dimmed: { opacity: 0.5 },
  transfer: {
    padding: 8 * scaleFactor,
    borderRadius: 3 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
  },
  times: { ...screenStyles.text, ...CommonStyles.sansBold },
})
