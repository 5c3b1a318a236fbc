export { bluetooth } from './index.web'
