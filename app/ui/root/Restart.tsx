import { foreground } from 'app/platform/foreground'
import type { Services } from 'app/types'
import { LaunchScreen } from 'app/ui/components/LaunchScreen'
import { reloadAppAsync } from 'expo'
import { useEffect } from 'react'

/** Restarts the app, because nothing is running after a fatal error. */
export function Restart({ services }: { services: Services }) {
  useEffect(() => {
    const ending = end(services)
    // Android only reloads the app once its window is in the foreground.
    const reload = async () => {
      await ending
      if (foreground.getState() === 'active') void reloadAppAsync()
    }
    void reload()
    return foreground.listen(reload)
  }, [services])
  return <LaunchScreen />
}

/**
 * Android keeps the database and the service when it reloads the app, and an open database can't be
 * opened again.
 */
const end = ({ db, notifications }: Services) =>
  Promise.allSettled([db.close(), notifications.stopForegroundService()])
