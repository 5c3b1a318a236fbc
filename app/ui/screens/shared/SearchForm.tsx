/*
 * Wraps a single search field in a form of its own, with an explanation above it and errors below.
 * The icon and the keyboard call `submit`, which the caller has bound to the form's name. If the
 * pattern is valid, the form passes its values to `search`, and that hands only the text to
 * `onSearch`.
 */
import { Field, Form, type Validator } from 'app/core/forms'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { FormErrors } from 'app/ui/forms/FormErrors'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

interface SearchFormProps {
  /**
   * Must be the name that the caller gave to `useSubmit`, or `submit` won't reach this form.
   */
  name: string
  title: string
  placeholder: string
  validate: readonly Validator[]
  /** Explains what the driver can search for. */
  children: ReactNode
  /** Submits the form, as the list below does when it is pulled down. */
  submit: () => unknown
  onSearch: (searchPattern: string) => unknown
}

/** Shows a search field above the list of results. */
export function SearchForm({
  name,
  title,
  placeholder,
  validate,
  children,
  submit,
  onSearch,
}: SearchFormProps) {
  // Returns the result of `onSearch`, so the form can wait for a promise and learn of its
  // rejection.
  const search = ({ searchPattern }: typeof initialValues) => onSearch(searchPattern)
  return (
    <Form name={name} initialValues={initialValues} onSubmit={search}>
      <View style={styles.form}>
        {children}
        <TitledBlock title={title} titleMarginTop={10} titleMarginBottom={3}>
          <Field
            name="searchPattern"
            component={TextInputWithIcon}
            validate={validate}
            placeholder={placeholder}
            autoCorrect={false}
            icon={<FontAwesomeIcon name="search" />}
            iconLabel="Search"
            onIconPress={submit}
            onSubmitEditing={submit}
          />
        </TitledBlock>
        <FormErrors />
      </View>
    </Form>
  )
}

/**
 * The key has to match the field's `name`, because `search` reads the text under it.
 */
const initialValues = { searchPattern: '' }

const styles = StyleSheet.create({
  form: { gap: 10 * scaleFactor, paddingBottom: 6 * scaleFactor },
})
