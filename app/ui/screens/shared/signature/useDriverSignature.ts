import { useAppSelector } from 'app/ui/hooks/store'
import { toDataUri } from './dataUri'

/** Returns the signature to use: the saved one, or else the one drawn for this occasion. */
export function useDriverSignature() {
  const saved = useAppSelector(state => state.user?.signatureData ?? null)
  const drawn = useAppSelector(state => state.wizard.signature?.signature ?? null)
  return { signature: saved === null ? drawn : toDataUri(saved), isSaved: saved !== null }
}
