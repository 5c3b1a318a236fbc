/*
 * Lets the driver add trailers to the working DVIR through a button that unfolds a small form. The
 * form can be submitted from its icon or the keyboard, and a hook lets the surrounding screen
 * submit a number that was typed but not added. Component and hook meet through the form's name in
 * the store, and both use the same comparison to recognize a trailer that is already listed.
 */
import { addTrailerAndUnresolvedDefectsToWorkingDVIR } from 'app/actions/vehicleInspection'
import { Field, Form, getFormValues, type Validator } from 'app/core/forms'
import { iOSfoldToAscii, required, trailerNumber } from 'app/models/forms/validators'
import { DVIRTrailer } from 'app/models/vehicleInspection/DVIRParts'
import { MaxTrailers } from 'app/models/vehicleInspection/dvirConstants'
import type { State } from 'app/types'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { FormErrors } from 'app/ui/forms/FormErrors'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { useAppDispatch } from 'app/ui/hooks/store'
import { controlStyles } from 'app/ui/screens/shared/pagedForm/styles'
import { WideButton } from 'app/ui/screens/shared/WideButton'
import { Colors, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useStore } from 'react-redux'

const FORM = 'addTrailerForm'

interface AddTrailerProps {
  trailers: readonly DVIRTrailer[]
  /** Called when the field has appeared below everything else. */
  onOpen: () => void
}

/** Adds another trailer to the inspection, with its known defects. */
export function AddTrailer({ trailers, onOpen }: AddTrailerProps) {
  const dispatch = useAppDispatch()
  const [isOpen, setOpen] = useState(false)
  const submit = useSubmit(FORM)
  // At the limit the button is disabled and the form is hidden, even if it was open.
  const isFull = trailers.length >= MaxTrailers

  const add = ({ trailerNumber }: typeof initialValues) => {
    setOpen(false)
    dispatch(
      addTrailerAndUnresolvedDefectsToWorkingDVIR(new DVIRTrailer({ unitNumber: trailerNumber })),
    )
  }
  // Made anew on each render, so it checks against the current list. It uses the same comparison
  // as the hook below, so both agree on what counts as a duplicate.
  const isNew: Validator = value =>
    hasTrailer(trailers, value) ? 'Trailer number already exists.' : undefined

  return (
    <>
      <WideButton
        text="ADD A TRAILER"
        aria-expanded={isOpen}
        bgColor={Colors.listItemColors.background}
        textColor={isFull ? Colors.grayTextColor : Colors.goldColor}
        leftIcon={
          <FontAwesomeIcon name={isOpen ? 'minus-circle' : 'plus-circle'} size={16 * scaleFactor} />
        }
        disabled={isFull}
        onPress={() => setOpen(!isOpen)}
      />
      {isOpen && !isFull && (
        <Form name={FORM} initialValues={initialValues} onSubmit={add}>
          <View onLayout={onOpen} style={styles.form}>
            <TitledBlock title="NEW TRAILER NUMBER">
              <Field
                name="trailerNumber"
                component={TextInputWithIcon}
                validate={[required(), trailerNumber(), isNew]}
                normalize={iOSfoldToAscii}
                placeholder="Type a trailer number"
                autoFocus
                autoCapitalize="characters"
                autoCorrect={false}
                icon={<FontAwesomeIcon name="plus" size={12 * scaleFactor} />}
                iconLabel="Add trailer"
                onIconPress={submit}
                onSubmitEditing={submit}
                viewStyle={controlStyles.control}
              />
            </TitledBlock>
            <FormErrors />
          </View>
        </Form>
      )}
    </>
  )
}

/**
 * Returns a function that adds a number that the driver has typed without pressing the plus next to
 * it, unless that trailer is already listed. Resolves with false if the number is invalid.
 */
export function useTypedTrailer(trailers: readonly DVIRTrailer[]) {
  // Reads the store at the moment of the call instead of subscribing to it, so the screen that
  // uses this hook isn't drawn again with each keystroke.
  const store = useStore<State>()
  const submit = useSubmit(FORM)
  return async () => {
    const { trailerNumber } = getFormValues<typeof initialValues>(store.getState(), FORM)
    // The first condition that holds decides. Nothing typed, or only spaces, gives true, and so
    // does a listed number: with "53-201" in the list, " 53-201 " passes without a submit.
    // Anything else is submitted, and the result of validation is returned. The number may be
    // missing altogether, hence the optional call.
    return !trailerNumber?.trim() || hasTrailer(trailers, trailerNumber) || submit()
  }
}

/**
 * Also serves as the type of the form's values, for the submit handler and the hook alike.
 */
const initialValues = { trailerNumber: '' }

const hasTrailer = (trailers: readonly DVIRTrailer[], number: unknown) =>
  trailers.some(({ unitNumber }) => fold(unitNumber) === fold(number))

/**
 * Ignores case and outer spaces, so " ab12" and "AB12" are the same trailer. String() is needed
 * because a validator gets a value of unknown type.
 */
const fold = (number: unknown) => String(number).trim().toLowerCase()

const styles = StyleSheet.create({ form: { gap: 8 * scaleFactor } })
