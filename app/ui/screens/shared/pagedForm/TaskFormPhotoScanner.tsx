/*
 * Lets the driver take the photo that answers a field, or shows the stored one in review. A new
 * photo is kept in the field as a PickedPhoto, whereas a stored answer is already the path to
 * show.
 */
import { PickedPhoto } from 'app/models/forms/PickedPhoto'
import type { FormElement } from 'app/models/forms/TripWorkflowForm'
import { PhotoScanner } from 'app/ui/components/PhotoScanner'
import { use } from 'react'
import { PagedFormContext } from './PagedFormContext'
import { useTaskFormField } from './TaskFormField'

interface TaskFormPhotoScannerProps {
  attributes: FormElement<'PhotoScanner'>['attributes']
}

export function TaskFormPhotoScanner({ attributes }: TaskFormPhotoScannerProps) {
  const { awaitedPhotos, forReview } = use(PagedFormContext)
  // Only the name is passed, as the lock state is not used: review hides the button instead.
  const { field } = useTaskFormField({ name: attributes.name })
  // Before a photo is picked the value is no PickedPhoto, so the path is null.
  const photo = field.value instanceof PickedPhoto ? field.value.path : null
  return (
    <PhotoScanner
      documentImagePath={forReview ? (field.value as string | null) || null : photo}
      onSelectDocumentImage={path => field.onChange(path && new PickedPhoto(path))}
      showButton={!forReview}
      indicateWhenNoImage={forReview}
      isAwaited={awaitedPhotos?.has(attributes.name)}
      scanButtonText={attributes.scanButtonText ?? undefined}
      rescanButtonText={attributes.rescanButtonText ?? undefined}
      disabled={field.submitting}
      errorMode={field.touched && Boolean(field.error)}
    />
  )
}
