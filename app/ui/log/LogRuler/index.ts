export { LogRuler, type LogRulerProps, type RulerDay } from './LogRuler'
