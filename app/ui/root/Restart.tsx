import { foreground } from 'app/platform/foreground'
import { LaunchScreen } from 'app/ui/components/LaunchScreen'
import { reloadAppAsync } from 'expo'
import { useEffect } from 'react'

/** Begins the application anew, as after a fatal error nothing of it runs. */
export function Restart() {
  useEffect(() => {
    // Android does it only once the window is in front.
    const reload = () => {
      if (foreground.getState() === 'active') void reloadAppAsync()
    }
    reload()
    return foreground.listen(reload)
  }, [])
  return <LaunchScreen />
}
