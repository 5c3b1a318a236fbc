export { pointer } from './index.native'
