import { listIssueTasks, searchTasks } from 'app/models/trips/issueTasks'
import type { TripWorkflowTask } from 'app/models/trips/TripWorkflowTask'
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon, IonIcon } from 'app/ui/components/GlyphIcons'
import { ModalProxy } from 'app/ui/components/Modal'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useAppSelector } from 'app/ui/hooks/store'
import { columnPadding, screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { useRef, useState } from 'react'
import { FlatList, Keyboard, StyleSheet, Text, View } from 'react-native'

interface IssueFormsProps {
  onChoose: (task: TripWorkflowTask) => unknown
}

/** Floats over the trips: the driver can report something at any time. */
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
            width={190 * scaleFactor}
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
      <ModalProxy visible={isOpen} onRequestClose={close} aria-label={question}>
        {isOpen && workflow && (
          <IssueList
            tasks={listIssueTasks(workflow)}
            onClose={close}
            onChoose={task => {
              close()
              return onChoose(task)
            }}
          />
        )}
      </ModalProxy>
    </>
  )
}

export const issueButtonHeight = 48 * scaleFactor

const question = 'Select an issue you would like to report.'

interface IssueListProps extends IssueFormsProps {
  tasks: readonly TripWorkflowTask[]
  onClose: () => void
}

function IssueList({ tasks, onClose, onChoose }: IssueListProps) {
  const [pattern, setPattern] = useState('')
  const [found, setFound] = useState(tasks)
  const list = useRef<FlatList>(null)
  const search = () => {
    Keyboard.dismiss()
    if (found.length > 0) list.current?.scrollToIndex({ index: 0, animated: false })
    setFound(searchTasks(tasks, pattern))
  }
  return (
    <View style={styles.content}>
      <TouchableOpacity aria-label="Close" onPress={onClose} style={styles.close}>
        <IonIcon name="md-close" size={26 * scaleFactor} color={Colors.whiteColor} />
      </TouchableOpacity>
      <Text style={screenStyles.text}>{question}</Text>
      <TitledBlock title="SEARCH FORM" titleMarginBottom={3}>
        <TextInputWithIcon
          value={pattern}
          onChangeText={setPattern}
          placeholder="Type Form's Name"
          returnKeyType="search"
          autoCorrect={false}
          icon={<FontAwesomeIcon name="search" />}
          iconLabel="Search"
          onIconPress={search}
          onSubmitEditing={search}
        />
      </TitledBlock>
      <FlatList
        ref={list}
        style={styles.list}
        keyboardShouldPersistTaps="handled"
        data={found}
        keyExtractor={task => task.id}
        ListEmptyComponent={<Text style={screenStyles.centeredText}>No forms available</Text>}
        renderItem={({ item, index }) => (
          <TouchableOpacity onPress={() => onChoose(item)} style={styles.row}>
            <Text style={styles.title}>{item.title ?? `Form #${index + 1}`}</Text>
          </TouchableOpacity>
        )}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  // What lies below doesn't shine through.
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
  content: {
    alignSelf: 'stretch',
    flexShrink: 1,
    gap: 10 * scaleFactor,
    paddingHorizontal: 16 * scaleFactor,
  },
  close: {
    width: 44 * scaleFactor,
    height: 44 * scaleFactor,
    margin: -8 * scaleFactor,
    alignItems: 'center',
    justifyContent: 'center',
  },
  list: {
    flexGrow: 0,
    flexShrink: 1,
    height: 300 * scaleFactor,
    borderTopWidth: scaleFactor,
    borderTopColor: Colors.dividerColor,
  },
  row: {
    minHeight: 48 * scaleFactor,
    justifyContent: 'center',
    borderBottomWidth: scaleFactor,
    borderBottomColor: Colors.dividerColor,
  },
  title: {
    ...CommonStyles.sansSemibold,
    color: Colors.goldColor,
    fontSize: Scaling.fontSizes.normalText,
  },
})
