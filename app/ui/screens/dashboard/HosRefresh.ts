import { updateHOS } from 'app/actions/violations'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { useLogClock } from 'app/ui/hooks/useLogClock'
import { useEffect } from 'react'

const SHOWN_INTERVAL = 15_000
const HIDDEN_INTERVAL = 120_000

/** Refreshes the hours of service while the dashboard or a screen on top of it is open. */
export function HosRefresh() {
  const dispatch = useAppDispatch()
  const getNow = useLogClock()
  const isShown = useAppSelector(state => state.app.state === 'active')
  const changeAt = useAppSelector(
    state => state.violations.expectedHosStatusChangeAt?.epochMilliseconds,
  )

  // The driver may return to the app after hours, so refresh right away.
  useEffect(() => {
    if (isShown) void dispatch(updateHOS())
  }, [dispatch, isShown])

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>
    const refreshLater = () => {
      timer = setTimeout(
        () => {
          void dispatch(updateHOS())
          refreshLater()
        },
        getRefreshDelay(isShown, changeAt, getNow().epochMilliseconds),
      )
    }
    refreshLater()
    return () => clearTimeout(timer)
  }, [dispatch, getNow, isShown, changeAt])

  return null
}

/**
 * Returns how long to wait for the next refresh, in milliseconds. It never comes later than the
 * next warning or limit.
 */
export function getRefreshDelay(isShown: boolean, changeAt: number | undefined, now: number) {
  const interval = isShown ? SHOWN_INTERVAL : HIDDEN_INTERVAL
  return changeAt !== undefined && changeAt > now ? Math.min(interval, changeAt - now) : interval
}
