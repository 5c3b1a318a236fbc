import { useAppSelector } from 'app/ui/hooks/store'
import { TaskProgress } from 'app/ui/screens/shared/TaskProgress'

/** Shows the current step of a new inspection, if a trip requires it. */
export function InspectionProgress({ step }: { step: number }) {
  const isShown = useAppSelector(
    ({ tripWorkflow, wizard }) =>
      Boolean(tripWorkflow.activeForm?.dvir) && wizard.vehicleInspection?.workingDVIRIsNew,
  )
  return isShown && <TaskProgress icon="inspection" step={step} steps={4} />
}
