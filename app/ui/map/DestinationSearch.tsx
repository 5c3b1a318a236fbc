/*
 * Combines a search field with a list of results that opens below it. The parent owns the text,
 * the store holds the results, the progress and the error, and this component keeps only what is
 * open and selected. A search opens the list, and choosing a result puts its name into the field
 * and dispatches the selection. The list closes when the store reports that a calculation has
 * begun.
 */
import { leaveSearch, selectDestination, singleSearch } from 'app/actions/mapping'
import type { FoundStop } from 'app/services/navigation/types'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { RoundIconButton } from 'app/ui/components/RoundIconButton'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Colors, CommonStyles, plain, scaleFactor } from 'app/ui/theme'
import { useEffect, useRef, useState } from 'react'
import { FlatList, Keyboard, StyleSheet, Text, TextInput, View } from 'react-native'

/**
 * The field is controlled: it shows searchText, so typing has no effect unless the parent stores
 * what setSearchText receives.
 */
interface DestinationSearchProps {
  searchText: string
  setSearchText: (text: string) => void
  /** While the truck is moving, the driver may only look. */
  inMotion: boolean
}

/** Lets the driver search for a destination and pick one of the results. */
export function DestinationSearch({ searchText, setSearchText, inMotion }: DestinationSearchProps) {
  const dispatch = useAppDispatch()
  const isCalculating = useAppSelector(state => state.mapping.isCalculating)
  // Hiding the list leaves the results in the store. Only a new search shows it again.
  const [isListShown, showList] = useState(false)
  // Position in the store's search results, or -1 for none. Each search resets it, because the
  // same index would then mark a different place.
  const [selectedIndex, setSelectedIndex] = useState(-1)
  // A ref, since nothing drawn depends on it. It stays undefined until the first search, and
  // awaiting undefined simply continues.
  const lastSearch = useRef<Promise<unknown>>(undefined)
  // Also closes the list for a calculation that was started elsewhere. The end of a calculation
  // doesn't reopen it.
  useEffect(() => {
    if (isCalculating) showList(false)
  }, [isCalculating])

  // The keyboard closes even if no search follows. Text that consists only of spaces is ignored,
  // but other text is sent as typed, without trimming.
  const search = async () => {
    Keyboard.dismiss()
    if (inMotion || !searchText.trim()) return
    showList(true)
    setSelectedIndex(-1)
    // Stored before it is awaited, so that clear can find a search that is still running.
    lastSearch.current = dispatch(singleSearch(searchText))
    await lastSearch.current
  }
  // Runs for the clear button and also when the last character is deleted. The field and the list
  // react at once, and only leaving the search has to wait.
  const clear = async () => {
    setSearchText('')
    showList(false)
    // Wait for the search, which would otherwise mark its results on the map afterwards.
    await lastSearch.current
    await dispatch(leaveSearch())
  }
  // The check mark and the text change before the dispatch, so the driver sees the choice
  // immediately. The list stays open until the calculation starts.
  const choose = async (stop: FoundStop, index: number) => {
    setSelectedIndex(index)
    setSearchText(nameDestination(stop))
    await dispatch(selectDestination(stop))
  }

  return (
    <View style={[styles.panel, inMotion && styles.faded]}>
      <View style={styles.field}>
        <TextInput
          aria-label="Destination"
          placeholder="Where do you want to go?"
          placeholderTextColor={Colors.grayTextColor}
          value={searchText}
          onChangeText={text => (text ? setSearchText(text) : clear())}
          editable={!inMotion}
          returnKeyType="search"
          autoCorrect={false}
          onSubmitEditing={search}
          style={styles.input}
        />
        {searchText !== '' && (
          <TouchableOpacity
            aria-label="Clear"
            disabled={inMotion}
            onPress={clear}
            style={styles.clear}
          >
            <FontAwesomeIcon name="times" size={18 * scaleFactor} color={Colors.grayTextColor} />
          </TouchableOpacity>
        )}
        <RoundIconButton
          aria-label="Search"
          size={34 * scaleFactor}
          icon={<FontAwesomeIcon name="search" size={20 * scaleFactor} />}
          disabled={inMotion}
          onPress={search}
        />
      </View>
      {isListShown && (
        <ResultList
          selectedIndex={selectedIndex}
          inMotion={inMotion}
          onChoose={choose}
          onClose={() => showList(false)}
        />
      )}
    </View>
  )
}

interface ResultListProps {
  selectedIndex: number
  inMotion: boolean
  onChoose: (stop: FoundStop, index: number) => unknown
  onClose: () => void
}

/**
 * During a search the list gets no data, so results of the previous search can't be picked by
 * mistake. The empty list then serves for three messages: the search is running, it failed, or it
 * found nothing.
 */
function ResultList({ selectedIndex, inMotion, onChoose, onClose }: ResultListProps) {
  const isSearching = useAppSelector(state => state.mapping.isSearching)
  const results = useAppSelector(state => state.mapping.searchResults)
  const error = useAppSelector(state => state.mapping.searchError)
  return (
    <>
      <FlatList
        data={isSearching ? [] : results}
        keyExtractor={({ id }) => id}
        keyboardShouldPersistTaps="handled"
        style={styles.list}
        ListEmptyComponent={
          <Text style={[styles.name, styles.message]}>
            {isSearching ? 'Searching...' : (error ?? 'No destination found.')}
          </Text>
        }
        renderItem={({ item, index }) => {
          // Compares positions and not ids, so the index must come from the same results that are
          // listed now.
          const isSelected = index === selectedIndex
          return (
            <TouchableOpacity
              role="radio"
              aria-checked={isSelected}
              disabled={inMotion}
              onPress={() => onChoose(item, index)}
              style={styles.row}
            >
              <Text style={[styles.name, isSelected && styles.selected]}>
                {nameDestination(item)}
              </Text>
              {isSelected && (
                <FontAwesomeIcon name="check" size={18 * scaleFactor} color={Colors.goldColor} />
              )}
            </TouchableOpacity>
          )
        }}
      />
      <TouchableOpacity aria-label="Close the list" onPress={onClose} style={styles.close}>
        <FontAwesomeIcon name="angle-up" size={22 * scaleFactor} color={Colors.whiteColor} />
      </TouchableOpacity>
    </>
  )
}

/** Returns a text that finds the same destination when it is searched for again. */
export function nameDestination({ name, streetAddress, city, state, zip, country }: FoundStop) {
  // A name replaces the whole address. Otherwise "12 Main St", "Reno", "NV", "89501" and "USA"
  // become "12 Main St, Reno, NV 89501, USA".
  if (name) return name
  // Absent parts must be empty strings, because undefined would be printed as a word. An empty
  // street or country also drops its comma, and the trim removes the space that an empty zip
  // leaves behind.
  const address = streetAddress && `${streetAddress}, `
  const place = `${city}, ${state} ${zip}`.trim()
  return `${address}${place}${country && `, ${country}`}`
}

/**
 * Shared by the field, the clear button and the rows. For rows it is a minimum, so a long name can
 * wrap onto more lines.
 */
const rowHeight = 48 * scaleFactor

/**
 * The list's maximum of 280 fits five rows of 48 and most of a sixth, and the cut-off row hints
 * that there is more to scroll.
 */
const styles = StyleSheet.create({
  panel: { borderRadius: 8 * scaleFactor, backgroundColor: Colors.mapPanelColor },
  faded: { opacity: 0.5 },
  field: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4 * scaleFactor,
    height: rowHeight,
    paddingRight: 7 * scaleFactor,
    borderRadius: 8 * scaleFactor,
    backgroundColor: Colors.pureWhiteColor,
  },
  input: {
    ...plain('normalText', Colors.textColor),
    flex: 1,
    minWidth: 0,
    alignSelf: 'stretch',
    paddingHorizontal: 10 * scaleFactor,
  },
  clear: {
    height: rowHeight,
    width: 40 * scaleFactor,
    alignItems: 'center',
    justifyContent: 'center',
  },
  list: { maxHeight: 280 * scaleFactor },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: rowHeight,
    paddingHorizontal: 10 * scaleFactor,
    borderTopWidth: scaleFactor,
    borderTopColor: Colors.dividerColor,
  },
  name: { ...plain('normalText', Colors.listItemColors.unselectedText), flex: 1 },
  selected: { ...CommonStyles.sansBold, color: Colors.listItemColors.selectedText },
  message: { padding: 12 * scaleFactor },
  close: { height: 44 * scaleFactor, alignItems: 'center', justifyContent: 'center' },
})
