/*
 * Keeps one button in the corner of the trip screen and swaps it for a modal list of issue forms.
 * The only state is isOpen: pressing the button sets it, and closing the list or choosing a form
 * clears it. The tasks come from the active workflow in the store, so without one the button is
 * dimmed and disabled, and no list is rendered. A chosen task goes to the parent, which decides
 * how to open it.
 */
import { listIssueTasks } from 'app/models/tripWorkflow/issueTasks'
import type { TripWorkflowTask } from 'app/models/tripWorkflow/TripWorkflowTask'
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { ModalProxy } from 'app/ui/components/Modal'
import { useAppSelector } from 'app/ui/hooks/store'
import { columnPadding } from 'app/ui/screens/shared/styles'
import { Colors, Scaling, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { IssueList, issueQuestion } from './IssueList'

interface IssueFormsProps {
  onChoose: (task: TripWorkflowTask) => unknown
}

/** Shows a floating button, so that the driver can report an issue at any time. */
export function IssueForms({ onChoose }: IssueFormsProps) {
  const workflow = useAppSelector(state => state.tripWorkflow.activeWorkflow)
  const [isOpen, setOpen] = useState(false)
  const close = () => setOpen(false)
  return (
    <>
      {!isOpen && (
        <View style={styles.corner}>
          <Button
            text="START NEW FORM"
            width={issueButtonWidth}
            height={issueButtonHeight}
            borderRadius={issueButtonHeight / 2}
            fontSize={Scaling.fontSizes.normalText}
            leftIcon={<FontAwesomeIcon name="plus-circle" size={20 * scaleFactor} />}
            disabled={!workflow}
            viewStyle={[styles.button, !workflow && styles.disabled]}
            onPress={() => setOpen(true)}
          />
        </View>
      )}
      <ModalProxy visible={isOpen} onRequestClose={close} aria-label={issueQuestion}>
        {isOpen && workflow && (
          <IssueList
            tasks={listIssueTasks(workflow)}
            onClose={close}
            onChoose={task => {
              // Closing comes first, so the list is already on its way out when the parent opens
              // the task or asks a question about it.
              close()
              return onChoose(task)
            }}
          />
        )}
      </ModalProxy>
    </>
  )
}

/**
 * Exported because the trip screen reserves this much room for the button. A changed size moves
 * the lists' padding with it.
 */
export const issueButtonWidth = 190 * scaleFactor
export const issueButtonHeight = 48 * scaleFactor

const styles = StyleSheet.create({
  // Keeps anything below the button from showing through.
  corner: {
    position: 'absolute',
    right: columnPadding,
    bottom: columnPadding,
    borderRadius: issueButtonHeight / 2,
    backgroundColor: Colors.backgroundColor,
    boxShadow: '0 2px 8px rgba(0,0,0,0.5)',
  },
  button: { paddingHorizontal: 16 * scaleFactor },
  disabled: { opacity: 0.5 },
})
