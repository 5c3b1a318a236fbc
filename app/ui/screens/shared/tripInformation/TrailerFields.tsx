/*
 * Shows one text field per trailer, with controls for adding and removing them. The component's
 * own state holds only the IDs of the fields, while the numbers typed live in the surrounding form
 * under names such as `trailer0`. `getTrailerValues` fills these names before the form opens, and
 * `readTrailers` collects them on submitting. The switch for driving without a trailer has no
 * state of its own: it is on whenever the list is empty.
 */
import { Field, type FormValues, type Validator } from 'app/core/forms'
import { iOSfoldToAscii, trailerNumber } from 'app/models/forms/validators'
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TextButton } from 'app/ui/components/TextButton'
import { FieldTitle } from 'app/ui/components/TitledBlock'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { bold, Colors, Scaling, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { Keyboard, StyleSheet, Text, View } from 'react-native'
import { SwitchRow } from './SwitchRow'

const MAX_TRAILERS = 3

/**
 * Joins three places: the initial values, the field names and the reading of the result. No other
 * field of the same form may have a name that starts like this, or `readTrailers` would take its
 * value for a trailer number.
 */
const PREFIX = 'trailer'

/** Returns the form's values for these trailer numbers. */
export const getTrailerValues = (trailers: readonly string[]) =>
  Object.fromEntries(trailers.map((number, id) => [PREFIX + id, number]))

/** Returns the trailer numbers from the form's values. */
export const readTrailers = (values: FormValues) =>
  Object.keys(values)
    .filter(name => name.startsWith(PREFIX))
    .map(name => String(values[name] ?? ''))

/** Asks for the number of each trailer. */
export function TrailerFields({
  trailers,
  placeholder = 'Type trailer number(s) here',
}: {
  /** The trailer numbers at the start. */
  trailers: readonly string[]
  placeholder?: string
}) {
  const { ids, add, remove, clear } = useTrailers(trailers.length)
  // A log can come with more trailers than the limit. They all keep their fields, but no more can
  // be added.
  const isFull = ids.length >= MAX_TRAILERS
  return (
    <>
      <SwitchRow
        title="Are you bob-tailed (no trailer)?"
        value={ids.length === 0}
        onValueChange={isBobTailed => (isBobTailed ? clear() : add())}
      />
      <Text style={screenStyles.hint}>
        Trailer numbers are required for all combination vehicles.
      </Text>
      {ids.map((id, index) => (
        <TrailerField
          key={id}
          id={id}
          position={index + 1}
          placeholder={placeholder}
          onRemove={() => remove(id)}
        />
      ))}
      <Button
        text="ADD A TRAILER"
        width={0}
        height={44 * scaleFactor}
        fontSize={Scaling.fontSizes.normalText}
        bgColor={Colors.listItemColors.background}
        textColor={isFull ? Colors.grayTextColor : Colors.goldColor}
        leftIcon={<FontAwesomeIcon name="plus-circle" size={16 * scaleFactor} />}
        disabled={isFull}
        onPress={add}
      />
    </>
  )
}

/**
 * Manages the IDs of the trailer fields. IDs aren't reused, because the form keeps the number of a
 * removed trailer.
 */
function useTrailers(count: number) {
  // The count matters only on the first render. Two trailers give the IDs 0 and 1 and a `nextId`
  // of 2, which fits the names `trailer0` and `trailer1` from `getTrailerValues`.
  const [{ ids, nextId }, setTrailers] = useState(() => ({
    ids: Array.from({ length: count }, (_, id) => id),
    nextId: count,
  }))
  return {
    ids,
    // With the IDs 0 and 1, removing 1 and adding a trailer gives 0 and 2. The new field is
    // `trailer2` and starts out empty instead of showing the removed number.
    add: () => setTrailers({ ids: [...ids, nextId], nextId: nextId + 1 }),
    remove: (removed: number) => setTrailers({ ids: ids.filter(id => id !== removed), nextId }),
    // Keeps `nextId`, so that turning the switch on and off again brings up an empty field.
    clear: () => setTrailers({ ids: [], nextId }),
  }
}

interface TrailerFieldProps {
  /**
   * Stays the same for as long as the field exists, and makes up its name in the form.
   */
  id: number
  /**
   * Counts from 1 and changes when a trailer further up is removed.
   */
  position: number
  placeholder: string
  onRemove: () => void
}

function TrailerField({ id, position, placeholder, onRemove }: TrailerFieldProps) {
  // Follows the position, not the ID. After the first of two trailers is removed, the other is
  // titled 1 but is still `trailer1` in the form.
  const title = `TRAILER NUMBER ${position}`
  return (
    <View>
      <View style={styles.titleRow}>
        <Text style={styles.title}>{title}</Text>
        <TextButton
          text="REMOVE TRAILER"
          aria-label={`REMOVE TRAILER ${position}`}
          textStyle={styles.remove}
          minWidth={0}
          paddingVertical={10 * scaleFactor}
          onPress={onRemove}
        />
      </View>
      <FieldTitle value={title}>
        <Field
          name={PREFIX + id}
          component={TextInputWithIcon}
          validate={validateTrailer}
          normalize={iOSfoldToAscii}
          placeholder={placeholder}
          autoCapitalize="characters"
          autoCorrect={false}
          onSubmitEditing={Keyboard.dismiss}
        />
      </FieldTitle>
    </View>
  )
}

/**
 * Built once and shared by all trailer fields, as it doesn't depend on any of them.
 */
const checkNumber = trailerNumber()
// A newly added field has no value. It would pass unless it is checked as an empty text.
const validateTrailer: readonly Validator[] = [(value, values) => checkNumber(value ?? '', values)]

const styles = StyleSheet.create({
  titleRow: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  title: bold('smallerText', Colors.lightGrayTextColor),
  remove: bold('smallerText', Colors.errorTextColor),
})
