export { systemConsole } from './index.web'
