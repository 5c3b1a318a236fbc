export { XirgoAdaptor } from './XirgoAdaptor'
