export { PtAdaptor } from './PtAdaptor'
