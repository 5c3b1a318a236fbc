/*
 * Draws text fields bound to a sample form and brings it into a state that otherwise takes user
 * input: after mounting, an effect marks fields as touched and sets an error. A second form nested
 * in it has no fields and fails when submitted; a button outside it submits it by name. The
 * location inputs stand outside both forms.
 */
import { sleep } from 'app/core/async/sleep'
import { Field, Form, setFormErrors, submitForm, touchFields } from 'app/core/forms'
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon, SimpleLineIcon } from 'app/ui/components/GlyphIcons'
import { MapMarkerIcon } from 'app/ui/components/Icons'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { FormErrors } from 'app/ui/forms/FormErrors'
import { LocationInput } from 'app/ui/forms/LocationInput'
import { MultilineTextInput } from 'app/ui/forms/MultilineTextInput'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useAppDispatch } from 'app/ui/hooks/store'
import { useEffect } from 'react'
import { Section, Specimens } from './Specimens'

const initialValues = { name: 'Ann Lee', email: 'ann@', miles: 'about 80', password: 'secret' }

export function FieldSection() {
  const dispatch = useAppDispatch()
  // React runs the effects of children first, so those of the form have run by now.
  useEffect(() => {
    // Colors mark touched fields alone, see `getMarkColor`. Here `email` gets the error color
    // through the next dispatch, and `miles` the warning color through its `warning` prop.
    dispatch(touchFields('gallery', ['email', 'miles']))
    dispatch(setFormErrors('gallery', { email: 'Invalid e-mail address.' }))
  }, [dispatch])

  return (
    <Section title="Text fields">
      <Form
        name="gallery"
        initialValues={initialValues}
        onSubmit={() => {
          // Throws at once, while `failSubmission` returns a promise that rejects later. Together
          // they cover both ways in which a handler can fail.
          throw new Error('The server failed to complete the operation.')
        }}
      >
        <Specimens name="TextInputWithIcon">
          <TitledBlock title="NAME" titleMarginBottom={4}>
            <Field
              name="name"
              component={TextInputWithIcon}
              icon={<SimpleLineIcon name="user" />}
            />
          </TitledBlock>
          <Field name="empty" component={TextInputWithIcon} placeholder="Type CMV VIN here" />
          <Field
            name="email"
            component={TextInputWithIcon}
            icon={<SimpleLineIcon name="envelope" />}
          />
          <Field
            name="miles"
            component={TextInputWithIcon}
            icon={<FontAwesomeIcon name="road" />}
            warning="Higher than usual."
          />
          <Field name="password" component={TextInputWithIcon} secureTextEntry />
          <Field name="name" component={TextInputWithIcon} editable={false} />
        </Specimens>
        <Specimens name="MultilineTextInput">
          <Field name="remarks" component={MultilineTextInput} placeholder="Type remarks here" />
        </Specimens>
        <Specimens name="FormErrors">
          <FormErrors summaryText="Please correct:" />
          <Form name="galleryFailure" onSubmit={failSubmission}>
            <FormErrors />
          </Form>
          <Button text="SUBMIT, FAILS" onPress={() => dispatch(submitForm('galleryFailure'))} />
        </Specimens>
      </Form>
      <Specimens name="LocationInput">
        <LocationInput icon={<MapMarkerIcon />} />
        <LocationInput icon={<MapMarkerIcon />} disabled value="5mi NW Dallas, TX" />
      </Specimens>
    </Section>
  )
}

async function failSubmission() {
  // Keeps the submission pending for half a second, so the state before the failure can be seen.
  await sleep(500)
  throw new Error('Invalid username or password.')
}
