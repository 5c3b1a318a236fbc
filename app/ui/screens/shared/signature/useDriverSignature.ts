import { useAppSelector } from 'app/ui/hooks/store'
import { toDataUri } from './dataUri'

/** With what the driver signs: the saved signature, else the one drawn for this time. */
export function useDriverSignature() {
  const saved = useAppSelector(state => state.user?.signatureData ?? null)
  const drawn = useAppSelector(state => state.wizard.signature?.signature ?? null)
  return { signature: saved === null ? drawn : toDataUri(saved), isSaved: saved !== null }
}
