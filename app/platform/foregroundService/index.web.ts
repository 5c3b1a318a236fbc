export { foregroundService } from './index.node'
