import { submitForm } from 'app/core/forms'
import { useAppDispatch } from 'app/ui/hooks/store'
import { Keyboard } from 'react-native'

/** Submits the form of this name, without the keyboard in front of what comes of it. */
export function useSubmit(name: string) {
  const dispatch = useAppDispatch()
  return () => {
    Keyboard.dismiss()
    return dispatch(submitForm(name))
  }
}
