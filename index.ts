import './app/polyfills'
import { timers } from 'app/platform/timers'
import { Root } from 'app/ui/root/Root'
import { registerRootComponent } from 'expo'

// The hours go on counting while the application is in the background.
Object.assign(globalThis, timers)

registerRootComponent(Root)
