import { updateWorkingDVIR } from 'app/actions/vehicleInspection'
import type { WorkingDVIR } from 'app/models/vehicleInspection/workingDVIR'
import type { FunctionAction, State } from 'app/types'
import { TextButton } from 'app/ui/components/TextButton'
import { useAppDispatch } from 'app/ui/hooks/store'
import { linkButton, screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { useStore } from 'react-redux'
import { getWorking, useWorkingDVIR } from './useWorkingDVIR'

interface Removal {
  name: string
  before: WorkingDVIR
  after: WorkingDVIR
}

/**
 * Lets the driver remove defects and trailers with a single touch, and undo the last removal. It's
 * easy to hit the wrong row, and its remarks may have taken long to type. Render `undo` below the
 * content.
 */
export function useRemoval() {
  const store = useStore<State>()
  const dispatch = useAppDispatch()
  const working = useWorkingDVIR()
  const [last, setLast] = useState<Removal | null>(null)

  const remove = (name: string, action: FunctionAction<void>) => {
    const { trailers, defects } = getWorking(store.getState())
    dispatch(action)
    setLast({ name, before: { trailers, defects }, after: getWorking(store.getState()) })
  }
  // Undoing would also discard what was added since.
  const undo = last?.after === working && (
    <View aria-live="polite" style={styles.bar}>
      <Text numberOfLines={1} style={[screenStyles.text, styles.text]}>
        {last.name} removed
      </Text>
      <TextButton
        {...linkButton}
        text="UNDO"
        minWidth={0}
        paddingVertical={14 * scaleFactor}
        onPress={() => dispatch(updateWorkingDVIR(last.before))}
      />
    </View>
  )
  return { remove, undo }
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14 * scaleFactor,
    paddingHorizontal: 14 * scaleFactor,
    backgroundColor: Colors.darkGrayColor,
  },
  text: { flex: 1 },
})
