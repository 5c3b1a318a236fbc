import type { Carrier } from 'app/models/ModelRegistry'
import { RefreshableList, type RefreshableListProps } from 'app/ui/components/RefreshableList'
import { Spacer } from 'app/ui/components/Spacer'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, scaleFactor } from 'app/ui/theme'
import { CarrierRow } from './CarrierRow'

interface CarrierListProps
  extends Omit<RefreshableListProps<Carrier>, 'data' | 'renderItem' | 'keyExtractor'> {
  carriers: readonly Carrier[]
  /** The backend ID of the selected carrier. The list may change while the driver looks at it. */
  selectedId: string | null
  onSelect: (id: string | null) => void
}

/**
 * Lets the driver select a carrier from a list. Pressing the selected carrier again clears the
 * selection.
 */
export function CarrierList({ carriers, selectedId, onSelect, ...props }: CarrierListProps) {
  return (
    <RefreshableList
      {...props}
      data={carriers}
      emptyIcon={<Spacer height={scaleFactor} color={Colors.dividerColor} />}
      keyExtractor={carrier => carrier.remoteId!}
      extraData={selectedId}
      renderItem={({ item }) => {
        const isSelected = item.remoteId === selectedId
        return (
          <CarrierRow
            carrier={item}
            isSelected={isSelected}
            onPress={() => onSelect(isSelected ? null : item.remoteId)}
          />
        )
      }}
      contentContainerStyle={screenStyles.list}
    />
  )
}
