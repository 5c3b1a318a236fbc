import { useAppDispatch } from 'app/ui/hooks/store'
import { useState } from 'react'

/** For what a map draws and reports; all else goes through the actions. */
export function useNavigationSdk() {
  const dispatch = useAppDispatch()
  const [sdk] = useState(() => dispatch(({ mapping }) => mapping.sdk))
  return sdk
}
