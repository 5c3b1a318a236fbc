export { webSocket } from './index.web'
