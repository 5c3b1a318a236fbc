import { useAppDispatch } from 'app/ui/hooks/store'
import { useState } from 'react'

/**
 * Returns the navigation SDK for what a map draws and reports. Use the actions for everything else.
 */
export function useNavigationSdk() {
  const dispatch = useAppDispatch()
  const [sdk] = useState(() => dispatch(({ mapping }) => mapping.sdk))
  return sdk
}
