import { submitForm } from 'app/core/forms'
import { useAppDispatch } from 'app/ui/hooks/store'
import { useRef } from 'react'
import { Keyboard, type ScrollView } from 'react-native'

/** For a screen that scrolls one form: `submit` belongs to its header, `bodyRef` to its body. */
export function useLongForm(name: string) {
  const dispatch = useAppDispatch()
  const bodyRef = useRef<ScrollView>(null)
  const submit = async () => {
    Keyboard.dismiss()
    const isDone = await dispatch(submitForm(name))
    // What is wrong stands below the fields.
    if (!isDone) bodyRef.current?.scrollToEnd()
  }
  return { bodyRef, submit }
}
