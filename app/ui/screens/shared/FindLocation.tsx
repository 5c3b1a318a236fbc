/*
 * Draws a form with one location field and keeps the typed text in local state. Submitting the
 * keyboard and pressing the marker both run `search`, which puts the text into a notice. The
 * header buttons call the caller's `onCancel` and `onSave` directly.
 */
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { cancelButton, doneButton } from 'app/ui/components/headerButtons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { useNotice } from 'app/ui/components/useNotice'
import { LocationInput } from 'app/ui/forms/LocationInput'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { Keyboard } from 'react-native'
import { FormScreen } from './FormScreen'

interface FindLocationProps {
  searchPattern?: string
  onCancel: () => unknown
  onSave: () => unknown
}

const icon = (
  <FontAwesomeIcon name="search" size={Math.round(32 * scaleFactor)} color={Colors.whiteColor} />
)

/** Asks for a location. There is no search yet, only a notice with the text. */
export function FindLocation({ searchPattern = '', onCancel, onSave }: FindLocationProps) {
  // The prop only supplies the first value. If `searchPattern` changes while the screen is
  // mounted, the typed text stays.
  const [pattern, setPattern] = useState(searchPattern)
  const { prompt, showNotice } = useNotice()

  const search = () => {
    // The marker can be pressed while the field still has the focus, so the keyboard is closed
    // before the notice appears.
    Keyboard.dismiss()
    showNotice({ text: `Searching for location "${pattern}"...`, buttonText: 'OK', icon })
  }

  return (
    <FormScreen
      header={{
        left: cancelButton(onCancel),
        title: 'FIND LOCATION',
        right: doneButton('SAVE', onSave),
      }}
    >
      <TitledBlock title="CURRENT LOCATION">
        <LocationInput
          icon={<FontAwesomeIcon name="repeat" />}
          iconLabel="Search"
          placeholder="Type a location"
          value={pattern}
          onChangeText={setPattern}
          onSubmitEditing={search}
          onMarkerPress={search}
        />
      </TitledBlock>
      {prompt}
    </FormScreen>
  )
}
