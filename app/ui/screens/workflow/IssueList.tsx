/*
 * Shows the issue forms under a search field and passes the pressed one to the parent. Typing
 * changes only the pattern; the rows change when the driver submits the search with the icon or
 * the keyboard. Closing is left to the parent, which also decides what choosing a task does.
 */
import { searchTasks } from 'app/models/tripWorkflow/issueTasks'
import type { TripWorkflowTask } from 'app/models/tripWorkflow/TripWorkflowTask'
import { FontAwesomeIcon, IonIcon } from 'app/ui/components/GlyphIcons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, scaleFactor, semibold } from 'app/ui/theme'
import { useRef, useState } from 'react'
import { FlatList, Keyboard, StyleSheet, Text, View } from 'react-native'

interface IssueListProps {
  tasks: readonly TripWorkflowTask[]
  onClose: () => void
  onChoose: (task: TripWorkflowTask) => unknown
}

export const issueQuestion = 'Select an issue you would like to report.'

/** Lists the forms for reporting issues, and lets the driver search their titles. */
export function IssueList({ tasks, onClose, onChoose }: IssueListProps) {
  const [pattern, setPattern] = useState('')
  // The initial value is read on the first render only, so tasks that change while the list is
  // open show up with the next search. A task without a title is named by its place in these
  // results: the first row is "Form #1", whatever its place was before the search.
  const [found, setFound] = useState(tasks)
  const list = useRef<FlatList>(null)
  const search = () => {
    Keyboard.dismiss()
    // Runs before the new results are set, so it moves the rows that are still on screen. The
    // length check matters because scrollToIndex throws for an index outside the data, and an
    // empty list has no index 0.
    if (found.length > 0) list.current?.scrollToIndex({ index: 0, animated: false })
    // Searches all the tasks and not the last results, so a shorter or different pattern can bring
    // rows back.
    setFound(searchTasks(tasks, pattern))
  }
  return (
    <View style={styles.content}>
      <TouchableOpacity aria-label="Close" onPress={onClose} style={styles.close}>
        <IonIcon name="md-close" size={26 * scaleFactor} color={Colors.whiteColor} />
      </TouchableOpacity>
      <Text style={screenStyles.text}>{issueQuestion}</Text>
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
  title: semibold('normalText', Colors.goldColor),
})
