/*
 * Lists a form's answers as lines of text under an optional title, each labelled with the field's
 * title from the template or else its name.
 */
import { formatPattern } from 'app/core/time/pattern'
import { getPhoneZone } from 'app/core/time/zone'
import type { FormResponse } from './FormResponse'
import { listTitles } from './shownFields'
import { coerce, type FormElement } from './TripWorkflowForm'

/** Returns the answers to a form as a text that the driver can keep. */
export function describeAnswers(
  title: string | null,
  responses: readonly FormResponse[],
  template: FormElement<'Form'> | null,
) {
  const titles = new Map(listTitles(template?.children ?? []))
  const answers = responses.flatMap(response => {
    const answer = describeAnswer(response)
    // The empty list makes `flatMap` drop the line, so a null or empty answer leaves no bare
    // label, while a false switch still reads 'no'.
    return answer ? `${titles.get(response.name) ?? response.name}: ${answer}` : []
  })
  return [...(title ? [title] : []), ...answers].join('\n')
}

function describeAnswer({ type, value }: FormResponse) {
  if (value == null) return null
  if (type === 'bool') return value ? 'yes' : 'no'
  // A photo's path means nothing to the driver.
  if (type === 'file') return 'photo'
  if (type === 'object_ref') return (value as { displayName?: string }).displayName
  // This is false for other types and null for an unreadable time; both fall back to the plain
  // value.
  const time = type === 'datetime' && (coerce(value, type) as Temporal.Instant | null)
  return time
    ? formatPattern(time.toZonedDateTimeISO(getPhoneZone()), 'h:mm A MMM D, YYYY')
    : String(value)
}
