import { foreground } from 'app/platform/foreground'
import type { Services } from 'app/types'
import { LaunchScreen } from 'app/ui/components/LaunchScreen'
import { reloadAppAsync } from 'expo'
import { useEffect } from 'react'

/** Begins the application anew, as after a fatal error nothing of it runs. */
export function Restart({ services }: { services: Services }) {
  useEffect(() => {
    const ending = end(services)
    // Android does it only once the window is in front.
    const reload = async () => {
      await ending
      if (foreground.getState() === 'active') void reloadAppAsync()
    }
    void reload()
    return foreground.listen(reload)
  }, [services])
  return <LaunchScreen />
}

/** Android keeps both when it reloads, and nobody can open a database that is still open. */
const end = ({ db, notifications }: Services) =>
  Promise.allSettled([db.close(), notifications.stopForegroundService()])
