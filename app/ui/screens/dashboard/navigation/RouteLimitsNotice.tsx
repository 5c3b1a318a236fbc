import { routeLimits, showRouteLimits } from 'app/actions/mapping'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Colors } from 'app/ui/theme'
import { useEffect, useEffectEvent } from 'react'
import { MapNotice } from './MapNotice'

/**
 * How long the notice stays. That's enough to read it twice, and it closes automatically because
 * the driver may have left by then.
 */
const shownMs = 20_000

/** Warns the driver about the limits that a trip's route doesn't account for. */
export function RouteLimitsNotice() {
  const dispatch = useAppDispatch()
  const isShown = useAppSelector(state => state.mapping.areRouteLimitsShown)
  const close = useEffectEvent(() => dispatch(showRouteLimits(false)))
  useEffect(() => {
    if (!isShown) return
    const timer = setTimeout(close, shownMs)
    return () => clearTimeout(timer)
  }, [isShown])
  if (!isShown) return null
  return (
    <MapNotice
      icon="exclamation-circle"
      color={Colors.yellowColor}
      title="TRUCK ROUTES"
      text={routeLimits}
      onDismiss={() => dispatch(showRouteLimits(false))}
    />
  )
}
