export { findGuessedEnd, isGuessedEnd } from './guessedEnd'
export { type Block, RecordWalk } from './RecordWalk'
export { hasRightTime } from './recordRules'
export { shareEvents } from './shareEvents'
