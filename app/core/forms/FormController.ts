import { deepEqual } from 'app/core/deepEqual'
import { toError } from 'app/core/errors'
import { pick } from 'app/core/pick'
import type { DispatchAction } from 'app/core/store'
import {
  CHANGE_FORM,
  type FieldErrors,
  type FormState,
  type FormValues,
  getErrorText,
  MOUNT_FORM,
  type StateWithForms,
  UNMOUNT_FORM,
} from './formState'
import { findError, trimValues, type Validator } from './validation'

export interface FieldOptions {
  /** Run in order. The first failure becomes the field's error. */
  validate?: readonly Validator[]
  /** Applied to everything that the driver enters. */
  normalize?(value: unknown): unknown
  /** Marks the field while it has no error. */
  warning?: string
}

export interface FormOptions<V extends object = FormValues> {
  /**
   * If these depend on the current time, keep that time in the screen's state. Otherwise, each
   * render changes them.
   */
  initialValues?: Partial<V>
  /**
   * Receives the trimmed values of the mounted fields. If this fails, the form gets a `formError`.
   */
  onSubmit(values: V): unknown
  /** Restarts the form whenever the content of the initial values changes. */
  enableReinitialize?: boolean
  /** When the form restarts, keeps fields that differ from the old initial values. */
  keepDirtyOnReinitialize?: boolean
  /** Fields that are validated and submitted with the spaces around their text. */
  skipTrim?: readonly string[]
  /**
   * Also submits values without a mounted field. An error in one of them prevents the submission,
   * too.
   */
  submitAll?: boolean
  /**
   * Runs on every change. An error under a name that isn't submitted doesn't prevent a submission.
   */
  validator?(values: V): FieldErrors | undefined
}

export interface MountedField {
  name: string
  options: FieldOptions
}

const controllers = new Map<number, FormController>()
let lastInstance = 0

export function findForm(state: StateWithForms, name: string): FormController | undefined {
  const form = state.form[name]
  return form && controllers.get(form.instance)
}

/** Controls one mounted form. Its state is in the store, and its callbacks are here. */
export class FormController {
  private readonly instance = ++lastInstance
  private readonly firstState: FormState
  private readonly fields = new Set<MountedField>()
  private fieldsChanged = false
  private waitingForCommit: (() => void)[] = []

  constructor(
    private readonly store: { getState: () => StateWithForms; dispatch: DispatchAction },
    readonly name: string,
    private options: FormOptions,
  ) {
    const values = { ...options.initialValues }
    this.firstState = {
      instance: this.instance,
      values,
      initialValues: values,
      fieldOrder: [],
      fields: {},
      errors: {},
      submitRequests: 0,
      refusals: 0,
      submitting: false,
    }
  }

  get values(): FormValues {
    return this.state.values
  }

  get initialValues(): FormValues {
    return this.state.initialValues
  }

  /** Returns the form's state. The fields are rendered once before the store has it. */
  select(state: StateWithForms): FormState {
    const form = state.form[this.name]
    return form?.instance === this.instance ? form : this.firstState
  }

  committed(options: FormOptions) {
    this.options = options
    const initialValues = { ...options.initialValues }
    if (!this.isMounted) this.mount(initialValues)
    else if (options.enableReinitialize) this.reinitialize(initialValues)
    this.resumeSubmissions()
  }

  unmount() {
    this.store.dispatch({ type: UNMOUNT_FORM, form: this.name, instance: this.instance })
    controllers.delete(this.instance)
    this.resumeSubmissions()
  }

  addField(field: MountedField) {
    this.fields.add(field)
    this.fieldsChanged = true
    return () => {
      this.fields.delete(field)
      this.fieldsChanged = true
    }
  }

  /**
   * Publishes the list of mounted fields. If a commit adds or removes several fields, the first
   * call covers all of them.
   */
  publishFields() {
    if (!this.fieldsChanged || !this.isMounted) return
    this.fieldsChanged = false
    this.change({ fieldOrder: this.fieldNames })
  }

  setValues(values: FormValues) {
    this.change({ values, errors: this.validate(values) })
  }

  setValue(name: string, value: unknown) {
    this.setValues({ ...this.values, [name]: value })
  }

  updateInitialValues(changes: FormValues) {
    this.reinitialize({ ...this.state.initialValues, ...changes })
  }

  setErrors(errors: FieldErrors) {
    this.change({ errors })
  }

  setTouched(names: readonly string[], touched: boolean) {
    this.change({ fields: this.withTouched(names, touched) })
  }

  leaveField(name: string) {
    this.change({ fields: this.withTouched([name], true), errors: this.validate(this.values) })
  }

  reset() {
    const values = { ...this.state.initialValues }
    // A text control that gets no value keeps its current text.
    for (const name of this.fieldNames) values[name] ??= ''
    this.change({ values, fields: {}, errors: {}, formError: undefined })
  }

  /**
   * Submits the form. Resolves with true once the handler has succeeded, and never rejects. Does
   * nothing while another submission is running.
   */
  submit = async (): Promise<boolean> => {
    // The handler and the validators have to use the state that the screen set just before this
    // call.
    if (this.isMounted) await this.nextCommit()
    if (!this.isMounted || this.state.submitting) return false
    try {
      if (!this.check()) return false
      this.change({ submitting: true, formError: undefined })
      const names = this.fieldNames
      const values = trimValues(this.values, this.options.skipTrim)
      const ofFields = names.filter(name => name in values)
      await this.options.onSubmit(this.options.submitAll ? values : pick(values, ofFields))
      this.change({ submitting: false })
      return true
    } catch (error) {
      const { message } = toError(error)
      this.change({ submitting: false, formError: { message, originalError: error } })
      return false
    }
  }

  /** Returns true if the form could be submitted. Otherwise, shows the errors. */
  check(): boolean {
    const names = this.fieldNames
    const errors = this.validate(this.values)
    const submitted = this.options.submitAll ? [...names, ...Object.keys(this.values)] : names
    const wrong = submitted.filter(name => getErrorText(errors[name]))
    if (wrong.length === 0) {
      this.change({ errors })
      return true
    }
    const fields = this.withTouched([...names, ...wrong], true)
    const refusals = this.state.refusals + 1
    this.change({ errors, fields, refusals, formError: undefined })
    return false
  }

  private nextCommit() {
    return new Promise<void>(resolve => {
      this.waitingForCommit.push(resolve)
      this.change({ submitRequests: this.state.submitRequests + 1 })
    })
  }

  private resumeSubmissions() {
    for (const resume of this.waitingForCommit.splice(0)) resume()
  }

  private get state() {
    return this.select(this.store.getState())
  }

  private get isMounted() {
    return this.state !== this.firstState
  }

  private get fieldNames() {
    return [...new Set(Array.from(this.fields, field => field.name))]
  }

  private mount(initialValues: FormValues) {
    controllers.set(this.instance, this)
    this.fieldsChanged = false
    const fieldOrder = this.fieldNames
    const state = { ...this.firstState, values: initialValues, initialValues, fieldOrder }
    this.store.dispatch({ type: MOUNT_FORM, form: this.name, state })
  }

  private reinitialize(initialValues: FormValues) {
    const { values: oldValues, initialValues: oldInitialValues } = this.state
    const isOld = (name: string, value: unknown) => isSameValue(value, oldInitialValues[name])
    const names = Object.keys({ ...oldInitialValues, ...initialValues })
    if (names.every(name => isOld(name, initialValues[name]))) return

    const kept = this.options.keepDirtyOnReinitialize
      ? Object.entries(oldValues).filter(([name, value]) => !isOld(name, value))
      : []
    const values = { ...initialValues, ...Object.fromEntries(kept) }
    this.change({ initialValues, values, errors: this.validate(values) })
  }

  private validate(untrimmed: FormValues): FieldErrors {
    const values = trimValues(untrimmed, this.options.skipTrim)
    const errors = { ...this.options.validator?.(values) }
    for (const { name, options } of this.fields) {
      const error = findError(options.validate ?? [], values[name], values)
      if (error) errors[name] = error
    }
    return deepEqual(errors, this.state.errors) ? this.state.errors : errors
  }

  private withTouched(names: readonly string[], touched: boolean) {
    return { ...this.state.fields, ...Object.fromEntries(names.map(name => [name, { touched }])) }
  }

  private change(changes: Partial<FormState>) {
    const { name: form, instance } = this
    this.store.dispatch({ type: CHANGE_FORM, form, instance, changes })
  }
}

/** Compares two values of a field. An empty text equals a missing value. */
function isSameValue(a: unknown, b: unknown) {
  const [left, right] = [a ?? '', b ?? '']
  // Temporal values have no keys, so only their texts differ.
  return deepEqual(left, right) && String(left) === String(right)
}
