import { routeLimits, showRouteLimits } from 'app/actions/mapping'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Colors } from 'app/ui/theme'
import { useEffect, useEffectEvent } from 'react'
import { MapNotice } from './MapNotice'

/** Long enough to read it twice; the driver may have set off meanwhile. */
const shownMs = 20_000

/** What nobody has checked about a trip's way. */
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
