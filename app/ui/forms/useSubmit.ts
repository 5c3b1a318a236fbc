import { submitForm } from 'app/core/forms'
import { useAppDispatch } from 'app/ui/hooks/store'
import { Keyboard } from 'react-native'

/** Returns a function that submits a form. It hides the keyboard, which would cover the result. */
export function useSubmit(name: string) {
  const dispatch = useAppDispatch()
  return () => {
    Keyboard.dismiss()
    return dispatch(submitForm(name))
  }
}
