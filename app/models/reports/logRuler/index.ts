export { tallyStatusDurations } from './driverGraph'
export {
  type BlockElement,
  type LineElement,
  leftLabels,
  type RulerColors,
  scaleElements,
  type TextElement,
  type Time,
  toMilliseconds,
} from './elements'
export { generateLogRuler, type LogEntry, type LogRulerOptions } from './generateLogRuler'
export { drawGrid, drawRectangle } from './grid'
export type { LogIssue } from './marks'
export type { UnidentifiedBlock } from './unidentifiedGraph'
