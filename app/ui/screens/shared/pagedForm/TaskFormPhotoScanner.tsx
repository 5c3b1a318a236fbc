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
  const { field } = useTaskFormField<string>({ name: attributes.name })
  return (
    <PhotoScanner
      documentImagePath={field.value || null}
      onSelectDocumentImage={field.onChange}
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
