/*
 * Shows the chosen co-driver as a block that can be pressed for removal, or a button for adding
 * one if there is none. The choice lives in the wizard's state, which is set from the first choice
 * on mounting and which other screens can change. It is compared with the log's co-driver to tell
 * whether a hint about recording is needed. Both adding and removing first check whether the log
 * locks this field, and removing also asks for confirmation.
 */
import { setCoDriver } from 'app/actions/coDriverInformation'
import type { CoDriver } from 'app/models/log/DailyLogParts'
import { describeLock } from 'app/models/log/describeLock'
import { findCoDriverChanges } from 'app/models/log/tripHeader'
import type { DailyLog } from 'app/models/ModelRegistry'
import { getFullName } from 'app/models/profile/User'
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { ModalProxy } from 'app/ui/components/Modal'
import { PromptContent } from 'app/ui/components/PromptContent'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { MissingStep } from 'app/ui/screens/shared/MissingStep'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, CommonStyles, Scaling, scaleFactor, semibold } from 'app/ui/theme'
import { useLayoutEffect, useState } from 'react'
import { Keyboard, StyleSheet, Text, View } from 'react-native'

interface CoDriverFieldProps {
  log: DailyLog
  /** The first choice. If missing, that's the log's co-driver. */
  initialCoDriver?: CoDriver | null
  /** The text of the button that records the choice. */
  recordButton: string
  /**
   * Called only if the field isn't locked. The new choice has to reach this component through the
   * wizard's state.
   */
  onAddCoDriver: () => unknown
}

/** Lets the driver choose a co-driver. This changes the choice in the current flow, not the log. */
export function CoDriverField({
  log,
  initialCoDriver = log.coDriver,
  recordButton,
  onAddCoDriver,
}: CoDriverFieldProps) {
  const dispatch = useAppDispatch()
  const coDriver = useAppSelector(state => state.wizard.coDriverInformation?.coDriver ?? null)
  // Compares the log with the current choice. No differing keys means there is nothing left to
  // record, which hides the hint. Once the log has been saved with this choice, the hint goes away
  // by itself.
  const isRecorded = Object.keys(findCoDriverChanges(log.coDriver, coDriver)).length === 0
  // True while the driver is asked to confirm. The co-driver stays chosen until then.
  const [isRemoving, setRemoving] = useState(false)
  const { prompt, showNotice } = useNotice()

  // Later changes to the log must not affect the choice.
  const [initial] = useState(initialCoDriver)
  // Runs on mounting, since `initial` never changes, and overwrites a choice left over in the
  // state. A layout effect does this before the first frame is shown, so the old choice doesn't
  // flash up. An `initialCoDriver` of null starts with nobody, because the default stands in only
  // for undefined.
  useLayoutEffect(() => {
    dispatch(setCoDriver(initial))
  }, [dispatch, initial])

  // Wraps a press handler. The lock is checked when the driver presses, not when the handler is
  // made, and a locked field leads to a notice instead of the change.
  const unlessLocked = (change: () => unknown) => () => {
    Keyboard.dismiss()
    if (log.isHeaderFieldLocked('coDriver')) return showNotice({ text: describeLock('coDriver') })
    return change()
  }

  return (
    <>
      {/* On a small phone, this would be out of sight below the co-driver. */}
      {!isRecorded && <MissingStep text={`Not recorded until you press ${recordButton}`} />}
      {coDriver ? (
        <TouchableOpacity
          aria-label={`Remove co-driver ${getFullName(coDriver)}`}
          style={styles.block}
          onPress={unlessLocked(() => setRemoving(true))}
        >
          <View style={styles.texts}>
            <Text style={styles.name}>{getFullName(coDriver)}</Text>
            <Text style={screenStyles.hint}>{coDriver.email}</Text>
          </View>
          <FontAwesomeIcon
            name="times-circle"
            size={22 * scaleFactor}
            color={Colors.errorTextColor}
          />
        </TouchableOpacity>
      ) : (
        <Button
          text="Add Co-Driver"
          width={0}
          height={44 * scaleFactor}
          fontSize={Scaling.fontSizes.normalText}
          bgColor={Colors.listItemColors.background}
          textColor={Colors.goldColor}
          leftIcon={<FontAwesomeIcon name="plus" size={16 * scaleFactor} />}
          onPress={unlessLocked(onAddCoDriver)}
        />
      )}
      {prompt}
      <RemovalPrompt
        coDriver={isRemoving ? coDriver : null}
        onCancel={() => setRemoving(false)}
        onConfirm={() => {
          // Needed although a null co-driver hides the prompt too. If this stayed true, the prompt
          // would open by itself as soon as another co-driver was chosen.
          setRemoving(false)
          dispatch(setCoDriver(null))
        }}
      />
    </>
  )
}

interface RemovalPromptProps {
  /** Null hides the prompt. */
  coDriver: CoDriver | null
  /**
   * Only has to close the prompt, as nothing has been changed yet.
   */
  onCancel: () => void
  onConfirm: () => void
}

/**
 * Serves as the visible text and as the label that screen readers announce for the dialog.
 */
const question = 'Please confirm you want to remove this co-driver from this log.'

/**
 * Asks for confirmation, naming the co-driver so that the driver can see who would be removed. The
 * content is evaluated even while the prompt is hidden, so it has to cope with a null co-driver.
 */
function RemovalPrompt({ coDriver, onCancel, onConfirm }: RemovalPromptProps) {
  return (
    <ModalProxy visible={coDriver !== null} aria-label={question}>
      <PromptContent
        buttons={[
          { text: 'CANCEL', onPress: onCancel },
          { text: 'CONFIRM', onPress: onConfirm },
        ]}
      >
        <FontAwesomeIcon
          name="warning"
          size={Math.round(32 * scaleFactor)}
          color={Colors.errorTextColor}
        />
        <Text style={[CommonStyles.openSansFont, CommonStyles.errorModalText, styles.question]}>
          {question}
        </Text>
        <Text style={[CommonStyles.sansBold, CommonStyles.errorModalText]}>
          {coDriver && getFullName(coDriver)}
        </Text>
        <Text style={[CommonStyles.openSansFont, CommonStyles.errorModalText]}>
          {coDriver?.email}
        </Text>
      </PromptContent>
    </ModalProxy>
  )
}

const styles = StyleSheet.create({
  block: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10 * scaleFactor,
    minHeight: 60 * scaleFactor,
    paddingVertical: 8 * scaleFactor,
    paddingHorizontal: 12 * scaleFactor,
    borderRadius: 3 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
  },
  texts: { flex: 1 },
  name: semibold('largeText'),
  question: { marginVertical: 12 * scaleFactor },
})
