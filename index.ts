import './app/polyfills'
import { Root } from 'app/ui/root/Root'
import { registerRootComponent } from 'expo'

registerRootComponent(Root)
