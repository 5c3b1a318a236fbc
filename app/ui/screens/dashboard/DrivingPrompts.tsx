/*
 * Shows two modal questions that the store switches on and off, and sends the driver's answers
 * back as actions. No visibility is kept here: a press dispatches a reply, and the prompt stays
 * until its flag in state.eld changes. The seconds left also come from the store, so the dial only
 * displays the countdown and no timer runs in these components.
 */
import { replyToContinuePC, replyToStoppedWhileDriving } from 'app/actions/eld'
import { getLogger } from 'app/core/logging'
import { Dial } from 'app/ui/components/Dial'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { ModalProxy } from 'app/ui/components/Modal'
import { PromptButtons } from 'app/ui/components/PromptButtons'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text } from 'react-native'

const logger = getLogger('app.ui.screens.dashboard.Dashboard')

/** What the ELD asks the driver; it takes each question back by itself. */
export function DrivingPrompts() {
  const dispatch = useAppDispatch()
  const hasStopped = useAppSelector(state => state.eld.promptStoppedWhileDriving)
  const mayContinuePC = useAppSelector(state => state.eld.promptContinuePC)

  // The two buttons share this handler: CONTINUE DRIVING sends true and CHANGE STATUS sends false.
  // No duty status is set here, only the reply is dispatched.
  const replyStopped = (continueDriving: boolean) => {
    logger.debug(continueDriving ? 'Continue driving' : 'Stop driving')
    dispatch(replyToStoppedWhileDriving(continueDriving))
  }
  // Works like replyStopped, with true for keeping the use type and false for ending it.
  const replyPC = (continuePC: boolean) => {
    logger.debug(continuePC ? 'Continue APU' : 'Stop APU')
    dispatch(replyToContinuePC(continuePC))
  }
  return (
    <>
      <StationaryPrompt
        visible={hasStopped}
        onContinue={() => replyStopped(true)}
        onChange={() => replyStopped(false)}
      />
      <ContinuePCPrompt
        visible={mayContinuePC}
        onContinue={() => replyPC(true)}
        onStop={() => replyPC(false)}
      />
    </>
  )
}

/**
 * DrivingPrompts passes neither the duration nor the minutes, so the defaults of 60 seconds and 5
 * minutes apply. They only affect what is displayed: changing them here doesn't change when the
 * question appears or expires.
 */
interface StationaryPromptProps {
  visible: boolean
  /** Seconds that the driver has for the answer. */
  countDownDuration?: number
  /** How long the truck has stood. */
  minutes?: number
  onContinue: () => void
  onChange: () => void
}

function StationaryPrompt({
  visible,
  countDownDuration = 60,
  minutes = 5,
  onContinue,
  onChange,
}: StationaryPromptProps) {
  return (
    <ModalProxy visible={visible} contentStyle={styles.block} aria-label="Stationary">
      <Countdown duration={countDownDuration} />
      <Text style={styles.text}>
        You have been stationary for more than {minutes} minutes. Do you want to continue{' '}
        <Text style={styles.driving}>driving</Text> or change your duty status?
      </Text>
      <PromptButtons
        buttons={[
          { text: 'CONTINUE\nDRIVING', onPress: onContinue },
          { text: 'CHANGE\nSTATUS', onPress: onChange },
        ]}
      />
    </ModalProxy>
  )
}

/**
 * A component of its own, so that each passing second re-renders the dial and not the whole
 * prompt.
 */
function Countdown({ duration }: { duration: number }) {
  const seconds = useAppSelector(state => state.eld.promptSecondsRemaining)
  // The arc grows from 0 to 360 degrees as time runs out: with a duration of 60, it is 0 at 60
  // seconds left, 90 at 45 and 360 at 0. The duration has to equal the number that the store
  // counts down from. If the store started at 30, the arc would begin half full. It must not be
  // zero, as it is the divisor.
  return (
    <Dial
      diameter={Math.round(110 * scaleFactor)}
      strokeWidth={Math.round(9 * scaleFactor)}
      value={360 * (1 - seconds / duration)}
      color={Colors.yellowColor}
      text={String(seconds)}
      textStyle={styles.seconds}
    />
  )
}

interface ContinuePCPromptProps {
  visible: boolean
  onContinue: () => void
  onStop: () => void
}

/**
 * Unlike the stationary prompt, this one shows a warning icon and no countdown.
 */
function ContinuePCPrompt({ visible, onContinue, onStop }: ContinuePCPromptProps) {
  return (
    <ModalProxy visible={visible} contentStyle={styles.block} aria-label="Personal conveyance">
      <FontAwesomeIcon
        name="warning"
        size={Math.round(40 * scaleFactor)}
        color={Colors.yellowColor}
      />
      <Text style={styles.text}>
        Your current use type is set to{' '}
        <Text style={styles.personalConveyance}>personal conveyance</Text>. Do you want to continue
        with this use type?
      </Text>
      <PromptButtons
        buttons={[
          { text: 'CONTINUE\nPC', onPress: onContinue },
          { text: 'STOP\nPC', onPress: onStop },
        ]}
      />
    </ModalProxy>
  )
}

const { largeText, hugeText } = Scaling.fontSizes

/**
 * In `text`, the font size comes after the spread styles so that it wins over a size they may
 * contain. The styles for single words set only a color, as nested Text inherits the rest.
 */
const styles = StyleSheet.create({
  block: {
    gap: 16 * scaleFactor,
    paddingTop: 20 * scaleFactor,
  },
  text: {
    ...CommonStyles.sansSemibold,
    ...CommonStyles.errorModalText,
    marginVertical: 14 * scaleFactor,
    fontSize: largeText,
  },
  driving: { color: Colors.dutyStatusColors.drivingNormal },
  personalConveyance: { color: Colors.dutyStatusColors.offDuty },
  seconds: { ...CommonStyles.sansBold, color: Colors.yellowColor, fontSize: 1.4 * hugeText },
})
