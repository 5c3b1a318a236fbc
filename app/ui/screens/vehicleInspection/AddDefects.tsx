/*
 * Offers the parts of a truck or a trailer as lists from which the driver opens a defect. Two thin
 * screens choose the parts, title and number, and a shared component does the rest. It reads the
 * defects from the working DVIR, shows those of its own unit, and narrows the parts list when a
 * search is submitted. Pressing a part only hands a defect to the caller, while removing one
 * changes the working DVIR and can be undone from the bar below the form.
 */
import type { InspectionRoutes } from 'app/actions/ui/routes'
import { removeDefectFromWorkingDVIR } from 'app/actions/vehicleInspection'
import { DVIRDefect, getDefectsOf } from 'app/models/vehicleInspection/DVIRParts'
import {
  type DVIRUnit,
  OtherUnits,
  TrailerUnits,
  VehicleUnits,
} from 'app/models/vehicleInspection/dvirConstants'
import { findUnits } from 'app/models/vehicleInspection/findUnits'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { backButton } from 'app/ui/components/headerButtons'
import { Spacer } from 'app/ui/components/Spacer'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { LocationInput } from 'app/ui/forms/LocationInput'
import type { RouteParams } from 'app/ui/navigation/connectScreen'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { controlStyles } from 'app/ui/screens/shared/pagedForm/styles'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useRef, useState } from 'react'
import { Keyboard, type ScrollView, View } from 'react-native'
import { DVIRDefectsBlock } from './DVIRDefectsBlock'
import { UnitList } from './UnitList'
import { useRemoval } from './useRemoval'
import { useWorkingDVIR } from './useWorkingDVIR'

interface Exits {
  onBack: () => unknown
  onDefect: (defect: DVIRDefect) => unknown
}

/**
 * The truck's defects are the ones whose trailer is null, so its number is passed for display
 * only.
 */
export const AddTractorDefects = ({
  vehicleNumber,
  ...exits
}: Exits & RouteParams<InspectionRoutes, 'AddTractorDefects'>) => (
  <AddDefects
    {...exits}
    title={'ADD VEHICLE\nDEFECTS'}
    unitNumber={vehicleNumber}
    trailer={null}
    parts={VehicleUnits}
    kind="vehicle"
  />
)

/**
 * The trailer's number is passed twice: once for display, and once as the key that ties defects to
 * this trailer.
 */
export const AddTrailerDefects = ({
  trailerNumber,
  ...exits
}: Exits & RouteParams<InspectionRoutes, 'AddTrailerDefects'>) => (
  <AddDefects
    {...exits}
    title={'ADD TRAILER\nDEFECTS'}
    unitNumber={trailerNumber}
    trailer={trailerNumber}
    parts={TrailerUnits}
    kind="trailer"
  />
)

interface AddDefectsProps extends Exits {
  title: string
  unitNumber: string
  /** The number of the trailer, or null for the truck. */
  trailer: string | null
  parts: readonly DVIRUnit[]
  kind: 'vehicle' | 'trailer'
}

/** Lets the driver pick the part that has a defect. */
function AddDefects({
  title,
  unitNumber,
  trailer,
  parts,
  kind,
  onBack,
  onDefect,
}: AddDefectsProps) {
  const defects = getDefectsOf(useWorkingDVIR().defects, trailer)
  const [pattern, setPattern] = useState('')
  // Kept apart from the typed pattern, so the list changes when a search is submitted and not with
  // each keystroke.
  const [found, setFound] = useState(parts)
  const scroll = useRef<ScrollView>(null)
  // A ref is enough, because the position is read only when a search scrolls and nothing has to be
  // drawn again when it changes.
  const listTop = useRef(0)
  const { remove, undo } = useRemoval()

  const search = () => {
    Keyboard.dismiss()
    setFound(findUnits(parts, pattern))
    // The new results aren't laid out yet, but the measured position still holds: nothing above
    // the list depends on what was found.
    scroll.current?.scrollTo({ y: listTop.current })
  }
  const open = (unit: string) => {
    Keyboard.dismiss()
    // A part that already has a defect is opened with that defect and its notes, so pressing it
    // again edits the entry instead of starting a second one. For other parts, a blank defect is
    // made here but not stored.
    const known = defects.find(defect => defect.unit === unit)
    return onDefect(known ?? new DVIRDefect({ unit, trailer, notes: '' }))
  }
  const marked = new Set(defects.map(({ unit }) => unit))
  // With kind "trailer" the list is headed "Trailer parts found", or "No trailer parts found" if
  // the search has no result.
  const foundTitle = `${kind} parts found`

  return (
    <FormScreen header={{ left: backButton(onBack), title }} bodyRef={scroll} below={undo}>
      <TitledBlock title="SEARCH DEFECTS">
        <LocationInput
          icon={<FontAwesomeIcon name="search" />}
          iconLabel="Search"
          placeholder="Type Part's Name"
          autoCorrect={false}
          value={pattern}
          onChangeText={setPattern}
          onSubmitEditing={search}
          onMarkerPress={search}
          viewStyle={controlStyles.control}
        />
      </TitledBlock>
      <Spacer height={scaleFactor} color={Colors.dividerColor} />
      <DVIRDefectsBlock
        isTrailer={trailer !== null}
        unitNumber={unitNumber}
        defects={defects}
        onRemove={defect => remove(`${defect.unit}`, removeDefectFromWorkingDVIR(defect))}
      />
      <View
        onLayout={({ nativeEvent }) => {
          listTop.current = nativeEvent.layout.y
        }}
      >
        <UnitList
          title={found.length > 0 ? capitalize(foundTitle) : `No ${foundTitle}`}
          units={found}
          marked={marked}
          onPress={open}
        />
      </View>
      <UnitList title="Can't find a defect?" units={OtherUnits} marked={marked} onPress={open} />
    </FormScreen>
  )
}

/**
 * The text must not be empty, since text[0] would then be undefined. The caller's text starts with
 * the kind, so it has a first letter.
 */
const capitalize = (text: string) => text[0].toUpperCase() + text.slice(1)
