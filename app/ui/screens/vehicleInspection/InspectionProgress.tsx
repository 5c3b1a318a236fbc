import { useAppSelector } from 'app/ui/hooks/store'
import { TaskProgress } from 'app/ui/screens/shared/TaskProgress'

/** How far a new inspection is that a trip asks for. */
export function InspectionProgress({ step }: { step: number }) {
  const isShown = useAppSelector(
    ({ tripWorkflow, wizard }) =>
      Boolean(tripWorkflow.activeForm?.dvir) && wizard.vehicleInspection?.workingDVIRIsNew,
  )
  return isShown && <TaskProgress icon="inspection" step={step} steps={4} />
}
