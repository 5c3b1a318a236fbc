/*
 * Lets the driver choose from co-drivers that are already in the wizard's state, without searching
 * for more. Tapping a row changes only the local selection. The store is updated when UPDATE is
 * pressed, so cancelling leaves the stored co-driver as it was.
 */
import { setCoDriver } from 'app/actions/coDriverInformation'
import type { CoDriver } from 'app/models/log/DailyLogParts'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import { Screen } from 'app/ui/components/Screen'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { usePick } from 'app/ui/hooks/usePick'
import { FlatList, Text } from 'react-native'
import { CoDriverRow, getCoDriverKey } from './CoDriverRow'
import { screenStyles } from './styles'

/**
 * One constant array for the missing state, so that the selector doesn't return a new value on
 * each call.
 */
const none: readonly CoDriver[] = []

interface SelectCoDriverProps {
  onCancel: () => unknown
  onUpdate: () => unknown
}

/** Lets the driver choose which of the co-drivers found before gets the driving time. */
export function SelectCoDriver({ onCancel, onUpdate }: SelectCoDriverProps) {
  const dispatch = useAppDispatch()
  const drivers = useAppSelector(state => state.wizard.coDriverInformation?.foundDrivers ?? none)
  // The selection depends on the current list: if the picked driver disappears from it, UPDATE is
  // disabled again.
  const { picked, toggle } = usePick(drivers, getCoDriverKey)

  const update = () => {
    // Comes before `onUpdate`, so the caller's next step can rely on the stored co-driver.
    dispatch(setCoDriver(picked))
    return onUpdate()
  }

  return (
    <Screen
      header={{
        left: cancelButton(onCancel),
        title: 'SELECT CO-DRIVER',
        right: doneButton('UPDATE', update, { disabled: !picked }),
      }}
    >
      <FlatList
        data={drivers}
        keyExtractor={getCoDriverKey}
        extraData={picked}
        renderItem={({ item }) => (
          <CoDriverRow coDriver={item} isSelected={item === picked} onPress={() => toggle(item)} />
        )}
        contentContainerStyle={screenStyles.list}
        ListHeaderComponent={
          <Text style={screenStyles.text}>
            Select which co-driver you would like to apply this drive time to.
          </Text>
        }
        ListEmptyComponent={<Text style={screenStyles.centeredText}>No co-drivers found...</Text>}
      />
    </Screen>
  )
}
