import './app/polyfills'
import { timers } from 'app/platform/timers'
import { Root } from 'app/ui/root/Root'
import { registerRootComponent } from 'expo'

// Browsers slow down the timers of hidden pages, but the hours left have to keep counting.
Object.assign(globalThis, timers)

registerRootComponent(Root)
