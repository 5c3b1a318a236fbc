/*
 * Pairs a change handler with a prompt that share one piece of state, the current question, whose
 * presence makes the prompt visible. Continuing drops the question and keeps the answers, while
 * cancelling first sets the question's fields to null through the store. The caller has to render
 * the prompt and fill the handle beforehand, because both parts read it without a check.
 */
import { changeFieldValue, type FormHandle } from 'app/core/forms'
import { getPhoneZone } from 'app/core/time/zone'
import type { ActiveForm } from 'app/models/forms/ActiveForm'
import { type ArrivalQuestion, checkArrival } from 'app/models/forms/arrivalWindow'
import { WarningModal } from 'app/ui/components/WarningModal'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { type RefObject, useCallback, useState } from 'react'

/** Checks each changed answer, and asks about a time that is outside the stop's arrival window. */
export function useArrivalQuestion(form: ActiveForm, handle: RefObject<FormHandle | null>) {
  const dispatch = useAppDispatch()
  const zone = useAppSelector(state => state.carrier?.timezone) ?? getPhoneZone()
  const [question, ask] = useState<ArrivalQuestion | null>(null)

  const onFieldValueChange = useCallback(
    (name: string, value: unknown) => {
      // Lays the new answer over the form's values, which may not contain it yet.
      const values = { ...handle.current!.values, [name]: value }
      ask(checkArrival(form, name, values, zone))
    },
    [form, handle, zone],
  )
  const arrivalPrompt = (
    <WarningModal
      visible={question !== null}
      titleText={question?.text ?? ''}
      onContinue={() => ask(null)}
      onCancel={() => {
        for (const field of question!.fields) {
          dispatch(changeFieldValue(handle.current!.name, field, null))
        }
        ask(null)
      }}
    />
  )
  return { arrivalPrompt, onFieldValueChange }
}
