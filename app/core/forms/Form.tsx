import {
  type ComponentType,
  createContext,
  type ReactNode,
  type Ref,
  useContext,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useState,
} from 'react'
import { shallowEqual, useSelector, useStore } from 'react-redux'
import {
  type FieldOptions,
  FormController,
  type FormOptions,
  type MountedField,
} from './FormController'
import { type FormValues, getErrorText, type StateWithForms } from './formState'

export interface FormHandle<V extends object = FormValues> {
  readonly name: string
  readonly values: Partial<V>
  readonly initialValues: Partial<V>
  /** Returns true if the form could be submitted. Otherwise, shows the errors. */
  check(): boolean
  /** Resolves with true once `onSubmit` has succeeded. Never rejects. */
  submit(): Promise<boolean>
}

export interface FormProps<V extends object> extends FormOptions<V> {
  name: string
  ref?: Ref<FormHandle<V>>
  children?: ReactNode
}

/** What a form field provides to its control. */
export interface FieldBinding<T = unknown> {
  value: T | null | undefined
  touched: boolean
  /** True while the field has the input focus. */
  active: boolean
  error?: string
  warning?: string
  submitting: boolean
  onChange(value: T | null): void
  onFocus(): void
  onBlur(): void
}

interface BoundProps {
  field?: FieldBinding
}

type FieldProps<P extends BoundProps> = Omit<P, 'field'> &
  FieldOptions & { name: string; component: ComponentType<P> }

/** The form around a component. Null if there is none. */
export const FormContext = createContext<FormController | null>(null)

export function Form<V extends object = FormValues>(props: FormProps<V>) {
  return <NamedForm key={props.name} {...(props as FormProps<object>)} />
}

function NamedForm({ name, ref, children, ...options }: FormProps<object>) {
  const store = useStore<StateWithForms>()
  const [form] = useState(() => new FormController(store, name, options))
  // Renders the form again when a submission is requested. The submission waits for that.
  useSelector((state: StateWithForms) => form.select(state).submitRequests)
  useImperativeHandle(ref, () => form, [form])
  useLayoutEffect(() => form.committed(options))
  useEffect(() => () => form.unmount(), [form])
  return <FormContext value={form}>{children}</FormContext>
}

/** Renders `component` with the binding of the field `name`, and passes all other props to it. */
export function Field<P extends BoundProps>(props: FieldProps<P>) {
  const { name, component: Control, validate, normalize, warning, ...rest } = props
  const field = useField(name, { validate, normalize, warning })
  return <Control {...(rest as unknown as P)} field={field} />
}

export function useField<T = unknown>(name: string, options: FieldOptions = {}): FieldBinding<T> {
  const form = useContext(FormContext)
  if (!form) throw new Error(`The field "${name}" stands outside a form.`)

  const field = useMemo<MountedField>(() => ({ name, options: {} }), [name])
  useLayoutEffect(() => {
    field.options = options
  })
  useLayoutEffect(() => form.addField(field), [form, field])
  useEffect(() => {
    form.publishFields()
    return () => form.publishFields()
  })

  const [active, setActive] = useState(false)
  const state = useSelector((root: StateWithForms) => {
    const { values, fields, errors, submitting } = form.select(root)
    return {
      value: values[name] as T,
      touched: fields[name]?.touched ?? false,
      error: getErrorText(errors[name]),
      submitting,
    }
  }, shallowEqual)

  const { warning } = options
  return useMemo(
    () => ({
      ...state,
      active,
      warning,
      onChange: value =>
        form.setValue(name, field.options.normalize ? field.options.normalize(value) : value),
      onFocus: () => setActive(true),
      onBlur: () => {
        setActive(false)
        form.leaveField(name)
      },
    }),
    [form, field, name, state, active, warning],
  )
}

export function useFormValue<T = unknown>(form: string, field: string): T | undefined {
  return useSelector((state: StateWithForms) => state.form[form]?.values[field] as T | undefined)
}
