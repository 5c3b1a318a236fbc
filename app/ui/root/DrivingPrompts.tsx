/*
 * Asks the driver two questions: whether to go on driving after a stop, and whether to go on with
 * personal conveyance. A flag in the store raises each question, and the answer goes back to the
 * store as an action with a boolean. No visibility is kept here, so a question disappears when its
 * flag is cleared, whether by an answer or by the ELD. Both questions share one layout, and the
 * first adds a countdown.
 */
import {
  replyToContinuePC,
  replyToStoppedWhileDriving,
  STOPPED_ANSWER_SECONDS,
} from 'app/actions/eld'
import { getLogger } from 'app/core/logging'
import { Dial } from 'app/ui/components/Dial'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { ModalProxy } from 'app/ui/components/Modal'
import { PromptContent, type PromptContentProps } from 'app/ui/components/PromptContent'
import { useDimensions } from 'app/ui/hooks/dimensions'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { bold, Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import type { ReactElement, ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'

const logger = getLogger('app.ui.screens.dashboard.Dashboard')

/** Shows the questions that the ELD asks the driver on any screen. The ELD also withdraws them. */
export function DrivingPrompts() {
  const dispatch = useAppDispatch()
  // The two flags are independent of each other. Both prompts stay mounted, and the flags only
  // switch their visibility.
  const hasStopped = useAppSelector(state => state.eld.promptStoppedWhileDriving)
  const mayContinuePC = useAppSelector(state => state.eld.promptContinuePC)

  // True keeps the driving status, and false asks for a change of status. Pressing a button
  // doesn't hide the question by itself; that takes a change of the flag.
  const replyStopped = (continueDriving: boolean) => {
    logger.debug(continueDriving ? 'Continue driving' : 'Stop driving')
    dispatch(replyToStoppedWhileDriving(continueDriving))
  }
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

interface StationaryPromptProps {
  visible: boolean
  /** How many seconds the driver has to answer. */
  countDownDuration?: number
  /** How long the truck has been stopped. */
  minutes?: number
  onContinue: () => void
  onChange: () => void
}

/**
 * The minutes only fill in the sentence. Another value changes what the driver reads, not when the
 * question appears.
 */
function StationaryPrompt({
  visible,
  countDownDuration = STOPPED_ANSWER_SECONDS,
  minutes = 5,
  onContinue,
  onChange,
}: StationaryPromptProps) {
  return (
    <Question
      visible={visible}
      name="Stationary"
      symbol={<Countdown duration={countDownDuration} />}
      buttons={[
        { text: 'CONTINUE\nDRIVING', onPress: onContinue },
        { text: 'CHANGE\nSTATUS', onPress: onChange },
      ]}
    >
      <Text maxFontSizeMultiplier={largestText} style={styles.text}>
        You have been stationary for more than {minutes} minutes. Do you want to continue{' '}
        <Text style={styles.driving}>driving</Text> or change your duty status?
      </Text>
    </Question>
  )
}

/**
 * Reads the remaining seconds itself, so that a tick renders the dial again but not the question
 * around it. The duration has to equal the number at which the countdown starts, or the dial
 * doesn't begin at zero.
 */
function Countdown({ duration }: { duration: number }) {
  const seconds = useAppSelector(state => state.eld.promptSecondsRemaining)
  // The value is an angle in degrees that grows as time runs out. With a duration of 60, 60
  // seconds left give 0, 15 left give 360 * (1 - 0.25) = 270, and none left give the full 360.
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

function ContinuePCPrompt({ visible, onContinue, onStop }: ContinuePCPromptProps) {
  return (
    <Question
      visible={visible}
      name="Personal conveyance"
      symbol={warningIcon}
      buttons={[
        { text: 'CONTINUE\nPC', onPress: onContinue },
        { text: 'STOP\nPC', onPress: onStop },
      ]}
    >
      <Text maxFontSizeMultiplier={largestText} style={styles.text}>
        Your current use type is set to{' '}
        <Text style={styles.personalConveyance}>personal conveyance</Text>. Do you want to continue
        with this use type?
      </Text>
    </Question>
  )
}

const warningIcon = (
  <FontAwesomeIcon name="warning" size={Math.round(40 * scaleFactor)} color={Colors.yellowColor} />
)

/**
 * The button type comes from PromptContent, so the questions can't drift from what it accepts.
 */
interface QuestionProps extends Pick<PromptContentProps, 'buttons'> {
  visible: boolean
  /** The question's name for screen readers. */
  name: string
  symbol: ReactElement
  children: ReactNode
}

/**
 * Shows a question. On a phone held sideways, the symbol is next to the text, so that everything
 * fits.
 */
function Question({ visible, name, symbol, buttons, children }: QuestionProps) {
  // Read on every render, so turning the phone while a question is open rearranges it. Beside the
  // symbol, the text takes the remaining width through flex: 1 and wraps there.
  const { isLandscape } = useDimensions()
  return (
    <ModalProxy rank="question" visible={visible} aria-label={name}>
      <PromptContent buttons={buttons}>
        <View style={[styles.content, isLandscape && styles.wide]}>
          {symbol}
          <View style={isLandscape && styles.besideSymbol}>{children}</View>
        </View>
      </PromptContent>
    </ModalProxy>
  )
}

/**
 * Limits how much the text grows with the system's text size, because there isn't always time to
 * scroll.
 */
const largestText = 1.4

/**
 * Has to stay above the styles, which use both sizes as soon as the module loads.
 */
const { largeText, hugeText } = Scaling.fontSizes

const styles = StyleSheet.create({
  content: { alignSelf: 'stretch', alignItems: 'center', gap: 20 * scaleFactor },
  wide: { flexDirection: 'row', paddingLeft: 20 * scaleFactor, gap: 0 },
  text: { ...CommonStyles.sansSemibold, ...CommonStyles.errorModalText, fontSize: largeText },
  besideSymbol: { flex: 1 },
  driving: { color: Colors.dutyStatusColors.drivingNormal },
  personalConveyance: { color: Colors.dutyStatusColors.offDuty },
  seconds: bold(1.4 * hugeText, Colors.yellowColor),
})
