import {
  Form,
  type FormHandle,
  type FormValues,
  initializeForm,
  setFormErrors,
  untouchFields,
} from 'app/core/forms'
import type { ActiveForm } from 'app/models/forms/ActiveForm'
import { buildSubmission } from 'app/models/forms/buildSubmission'
import { listDefaultSources, listFields, listTextInputs } from 'app/models/forms/shownFields'
import { listErrors, MISSING_FIELDS, validatePages } from 'app/models/forms/validatePages'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import {
  backButton,
  cancelButton,
  continueButton,
  doneButton,
} from 'app/ui/components/headerButtons'
import { RevealContext } from 'app/ui/components/KeyboardAwareScroll'
import { WarningModal } from 'app/ui/components/WarningModal'
import { FormErrors } from 'app/ui/forms/FormErrors'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useBackAction } from 'app/ui/navigation/RouteContext'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { TaskProgress } from 'app/ui/screens/shared/TaskProgress'
import { Colors, scaleFactor } from 'app/ui/theme'
import { use, useEffect, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { Keyboard, type ScrollView, View } from 'react-native'
import { documentActions, taskActions } from './formActions'
import { PagedFormContext, type PagedFormValue, TypingContext } from './PagedFormContext'
import { PageElements } from './PageElements'
import { useArrivalQuestion } from './useArrivalQuestion'

interface PagedFormProps {
  /** True for the form of a trip's task, false for a document. */
  forTripWorkflow?: boolean
  /** True for a stored document, which is read-only. */
  forReview?: boolean
  onCancel: () => unknown
  onSubmit: () => unknown
  /** Opens the vehicle search. */
  onVehicle?: () => unknown
}

/** Lets the driver fill in what a form's template describes, page by page. */
export function PagedForm(props: PagedFormProps) {
  const { getForm } = props.forTripWorkflow ? taskActions : documentActions
  const activeForm = useAppSelector(getForm)
  // Keep showing a completed form until the screen has closed.
  const [lastForm, setLastForm] = useState(activeForm)
  if (activeForm && activeForm !== lastForm) setLastForm(activeForm)
  const form = activeForm ?? lastForm
  if (form) return <FormPages {...props} form={form} />
  return (
    <FormScreen header={{ left: cancelButton(props.onCancel), title: 'DOCUMENT' }}>
      {null}
    </FormScreen>
  )
}

function FormPages({ form, ...props }: PagedFormProps & { form: ActiveForm }) {
  const { forTripWorkflow = false, forReview = false, onCancel, onSubmit, onVehicle } = props
  const { pages, currentPage, initialValues, formName, answers } = form
  const page = pages[currentPage - 1]
  const isLast = currentPage === pages.length
  const name = `__DocumentForm_${(formName ?? '').replaceAll('.', '_')}`
  const actions = forTripWorkflow ? taskActions : documentActions
  const dispatch = useAppDispatch()

  const handle = useRef<FormHandle>(null)
  const body = useRef<ScrollView>(null)
  const summary = useRef<View>(null)
  const leftAt = useRef([...(answers?.leftAt ?? [])])
  const searchingField = useRef<string | null>(null)
  const isCanceled = useRef(false)
  const [typing, setTyping] = useState<FormValues | null>(null)
  const [issues, setIssues] = useState<readonly string[]>([])
  const [wrongPart, setWrongPart] = useState<{ view: View | null } | null>(null)
  const { arrivalPrompt, onFieldValueChange } = useArrivalQuestion(form, handle)

  const shared = useMemo<PagedFormValue>(
    () => ({
      ...describeFields(form),
      forReview,
      handles: new Map(),
      views: new Map(),
      onFieldValueChange,
      onTyping: setTyping,
      onVehicle,
      searchingField,
    }),
    [form, forReview, onFieldValueChange, onVehicle],
  )
  const getAnswers = () => {
    const { values, initialValues } = handle.current!
    return { values, initialValues, leftAt: leftAt.current }
  }
  const resume = useEffectEvent(() => {
    if (answers) dispatch(initializeForm(name, answers.values))
  })
  const [openedForm] = useState(form.form)
  const keep = useEffectEvent(() => {
    // The driver may have opened another form while this screen was closing.
    if (!forReview && form.form === openedForm) dispatch(actions.keep(form, getAnswers()))
  })
  // The phone can close the window at any time. For example, the camera may need the memory.
  useLayoutEffect(() => {
    resume()
    return () => keep()
  }, [])

  const validate = (values: FormValues, lastPage = currentPage) =>
    forReview ? {} : validatePages(form, lastPage, values)

  const turnTo = (next: number) => {
    leftAt.current[currentPage - 1] = Temporal.Now.instant()
    setTyping(null)
    body.current?.scrollTo({ y: 0, animated: false })
    dispatch(actions.setPage(next))
  }
  const cancel = async () => {
    isCanceled.current = true
    await dispatch(actions.cancel())
    return onCancel()
  }
  const goBack = () => {
    Keyboard.dismiss()
    const fields = listFields(page.elements).map(([field]) => field)
    dispatch(untouchFields(name, fields))
    dispatch(setFormErrors(name, validate(handle.current!.values, currentPage - 1)))
    turnTo(currentPage - 1)
  }
  /** Returns true if the driver can leave the page. Otherwise, shows what is wrong. */
  const check = () => {
    Keyboard.dismiss()
    if (handle.current!.check()) return true
    const errors = validate(handle.current!.values)
    const wrong = listFields(page.elements).find(([field]) => errors[field])
    setWrongPart({ view: (wrong && shared.views.get(wrong[0])) ?? summary.current })
    if (isLast) setIssues(listErrors(errors))
    return false
  }
  const goOn = () => {
    if (check()) turnTo(currentPage + 1)
  }
  const submit = () => check() && handle.current!.submit()
  const complete = async () => {
    leftAt.current[currentPage - 1] = Temporal.Now.instant()
    await dispatch(actions.complete(buildSubmission(form, getAnswers())))
    // If the driver has left in the meantime, this would close the next screen.
    if (!isCanceled.current) return onSubmit()
  }

  const fieldNames = useMemo(
    () => pages.flatMap(({ elements }) => listFields(elements).map(([field]) => field)),
    [pages],
  )
  const title = page.title ?? form.title ?? 'DOCUMENT'
  const icon = page.icon ?? form.icon
  const whatsWrong = `There are some errors with your ${forTripWorkflow ? 'form' : 'document'} that need to be fixed:`
  const isTurning = useIsTurning(currentPage)
  const back = currentPage > 1 ? goBack : cancel
  const done = { ...doneButton('DONE', cancel), color: Colors.whiteColor }
  const endButton = forReview ? done : doneButton('SUBMIT', submit)
  const startButton = forReview ? !isLast && done : cancelButton(cancel)
  const left = currentPage > 1 ? backButton(goBack) : startButton
  const right = isLast ? endButton : continueButton(goOn)
  const header = {
    left: left && { ...left, disabled: isTurning },
    title: forReview ? `REVIEW ${title}` : title,
    right: { ...right, disabled: isTurning },
  }
  // This works even if the header has no back button.
  useBackAction(isTurning ? null : back)
  return (
    <>
      <FormScreen header={header} bodyRef={body}>
        {(icon || forTripWorkflow || pages.length > 1) && (
          <TaskProgress
            icon={icon ?? (forTripWorkflow ? '' : null)}
            step={currentPage}
            steps={pages.length}
          />
        )}
        <Form
          name={name}
          ref={handle}
          initialValues={answers?.initialValues ?? initialValues}
          keepDirtyOnReinitialize
          // The photos of a stored document can arrive after it.
          enableReinitialize={forReview}
          submitAll
          validator={values => validate(values)}
          onSubmit={complete}
        >
          <Reveal part={wrongPart} />
          <View ref={summary}>
            {/* The form scrolls to the first wrong field, not to this list. */}
            <RevealContext value={null}>
              <FormErrors
                fields={fieldNames}
                consolidatedErrorField={MISSING_FIELDS}
                summaryText={whatsWrong}
              />
            </RevealContext>
          </View>
          <PagedFormContext value={shared}>
            <TypingContext value={typing}>
              <PageElements key={currentPage} elements={page.elements} />
            </TypingContext>
          </PagedFormContext>
        </Form>
      </FormScreen>
      <WarningModal
        visible={issues.length > 0}
        icon={wrongIcon}
        titleText={whatsWrong}
        issues={issues}
        continueButtonText="OK"
        onContinue={() => setIssues([])}
      />
      {arrivalPrompt}
    </>
  )
}

/** Returns what the controls of a page need to know about their fields. */
function describeFields({ form, pages, currentPage, validFields, awaitedPhotos }: ActiveForm) {
  const fields = form?.fields ?? []
  const { elements } = pages[currentPage - 1]
  return {
    validFields,
    awaitedPhotos,
    requiredFields: new Set(fields.flatMap(field => (field.required ? [field.name] : []))),
    fieldTypes: new Map(fields.map(field => [field.name, field.type])),
    textInputs: listTextInputs(elements),
    defaultSources: new Map(listDefaultSources(elements)),
  }
}

/**
 * Returns true right after the page has changed. The driver may tap twice by accident, and the
 * second tap must neither submit the form nor close it.
 */
function useIsTurning(page: number) {
  const [settledPage, settle] = useState(page)
  useEffect(() => {
    const timer = setTimeout(() => settle(page), 300)
    return () => clearTimeout(timer)
  }, [page])
  return settledPage !== page
}

/** Scrolls to the part each time a new object is passed. */
function Reveal({ part }: { part: { view: View | null } | null }) {
  const reveal = use(RevealContext)
  useEffect(() => {
    if (part?.view) reveal?.(part.view)
  }, [part, reveal])
  return null
}

const wrongIcon = (
  <FontAwesomeIcon name="warning" size={Math.round(40 * scaleFactor)} color={Colors.redColor} />
)
