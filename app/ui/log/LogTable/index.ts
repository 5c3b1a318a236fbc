export { LogEventBlock, type LogEventBlockProps, LogEventBlockType } from './LogEventBlock'
export { LogEventUpdateBlock, type LogEventUpdateBlockProps } from './LogEventUpdateBlock'
export { LogTable, type LogTableProps } from './LogTable'
export { isDutyStatusChange } from './listEntries'
