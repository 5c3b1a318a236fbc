/*
 * Renders the reports as a refreshable list and connects it with the paged review. Tapping a row
 * first puts the whole list into the store, then calls onReview with the ids of that report, by
 * which ReviewPreviousDVIR finds it in the stored list. The props that are not used here go on to
 * RefreshableList unchanged.
 */
import { setDVIRScrollList } from 'app/actions/vehicleInspection'
import type { DVIR } from 'app/models/ModelRegistry'
import type { DVIREmptyListReasons } from 'app/models/vehicleInspection/dvirConstants'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { RefreshableList, type RefreshableListProps } from 'app/ui/components/RefreshableList'
import { useAppDispatch } from 'app/ui/hooks/store'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { Colors, scaleFactor } from 'app/ui/theme'
import { DVIRListItem } from './DVIRListItem'

/**
 * A union of the constant's values, not of its keys, so emptyTexts must have a text for each
 * reason.
 */
type EmptyListReason = (typeof DVIREmptyListReasons)[keyof typeof DVIREmptyListReasons]

interface DVIRListProps
  extends Pick<RefreshableListProps<DVIR>, 'header' | 'refreshing' | 'onRefresh'> {
  /** Newest first. */
  DVIRs: readonly DVIR[]
  emptyListReason: EmptyListReason
  onReview: (DVIRRemoteId: string | null, DVIRId: number | null) => unknown
}

/** Lists inspection reports. A driver who opens one can page through all of them. */
export function DVIRList({ DVIRs, emptyListReason, onReview, ...list }: DVIRListProps) {
  const dispatch = useAppDispatch()
  const open = (dvir: DVIR) => {
    // The rows are newest first, but ReportPager needs oldest first. toReversed makes a copy and
    // leaves the prop as it is: with [C, B, A] on screen, the store gets [A, B, C], where C at
    // index 2 has no newer report.
    dispatch(setDVIRScrollList(DVIRs.toReversed()))
    return onReview(dvir.remoteId, dvir.id)
  }
  return (
    <RefreshableList
      {...list}
      data={DVIRs}
      keyExtractor={(_, index) => String(index)}
      renderItem={({ item }) => <DVIRListItem dvir={item} onPress={() => open(item)} />}
      emptyText={emptyTexts[emptyListReason]}
      emptyIcon={
        <FontAwesomeIcon name="wrench" size={40 * scaleFactor} color={Colors.offWhiteColor} />
      }
      contentContainerStyle={screenStyles.list}
    />
  )
}

const emptyTexts: Record<EmptyListReason, string> = {
  noDVIRByDriver:
    'There is no vehicle inspection report submitted by you. Add one by clicking the plus button above.',
  noDVIRForVehicle:
    'There is no inspection report for the vehicle. Add one by clicking the plus button above.',
  noDVIRForVehicleInReview: 'There is no inspection report for the vehicle.',
  noVehicle:
    'You are not connected to a device or your device is not connected to a vehicle yet. Please go to your daily trip and connect to a device or connect the device to a vehicle to get set up.',
}
