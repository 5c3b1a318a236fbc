/*
 * Watches the carrier's messaging setting and calls the given callback when it goes from on to
 * off.
 */
import { useAppSelector } from 'app/ui/hooks/store'
import { useEffect, useEffectEvent, useRef } from 'react'

/** Leaves the screen if the carrier turns off messaging. */
export function useLeaveWithoutMessaging(leave: () => unknown) {
  const isEnabled = useAppSelector(state => state.carrier?.isMessagingEnabled)
  const wasEnabled = useRef(isEnabled)
  const leaveNow = useEffectEvent(leave)
  useEffect(() => {
    // Only a strict false counts, so a setting that becomes undefined doesn't close the screen.
    if (wasEnabled.current && isEnabled === false) leaveNow()
    wasEnabled.current = isEnabled
  }, [isEnabled])
}
