import { parseInstant } from 'app/core/time/instant'
import type { DutyStatus } from 'app/models/log/dailyLogConstants'

/** An instant, an ISO 8601 string or epoch milliseconds. */
export type Time = { readonly epochMilliseconds: number } | string | number

/** In unit coordinates: (0, 0) is the top left corner of the ruler, (1, 1) the bottom right one. */
interface Position {
  key: string
  x1: number
  y1: number
  x2: number
  y2: number
}

export interface LineElement extends Position {
  strokeColor: string
  strokeWidth: number
  /** In drawing units; empty for a solid line. */
  dashPattern: readonly number[]
  fill?: string
}

export interface BlockElement extends Position {
  color: string
  opacity: number
}

/** A label at the start of a line. */
export interface TextElement extends Position {
  text: string
  color: string
}

/** The theme colors that a ruler uses. */
export interface RulerColors {
  goldColor: string
  grayTextColor: string
  greenColor: string
  pureWhiteColor: string
  redColor: string
  whiteColor: string
  dutyStatusColors: {
    drivingNormal: string
    drivingViolation: string
    offDuty: string
    onDuty: string
    sleeperBerth: string
  }
}

export type MarkColor = Exclude<keyof RulerColors, 'dutyStatusColors'>

/** The area that the log is drawn on. Times are in epoch milliseconds. */
export interface Canvas {
  logStart: number
  logEnd: number
  toX: (time: number) => number
  getStatusColor: (color: keyof RulerColors['dutyStatusColors']) => string
  getMarkColor: (color: MarkColor) => string
}

export const leftLabels = ['OFF', 'SB', 'D', 'ON']

const off = { y: 0.125, total: 'offDuty', color: 'offDuty' } as const
const on = { y: 0.875, total: 'onDuty', color: 'onDuty' } as const

/** Where each duty status is drawn, and which total it counts toward. */
export const rows = {
  offDuty: off,
  personalConveyance: off,
  sleeperBerth: { y: 0.375, total: 'sleeperBerth', color: 'sleeperBerth' },
  driving: { y: 0.625, total: 'driving', color: 'drivingNormal' },
  onDuty: on,
  yardMove: on,
} as const satisfies Record<Exclude<DutyStatus, ''>, object>

export function toMilliseconds(time: Time): number {
  if (typeof time === 'number') return time
  return (typeof time === 'string' ? parseInstant(time) : time).epochMilliseconds
}

export function createLine(
  position: Position,
  strokeColor: string,
  dashPattern: readonly number[] = [],
): LineElement {
  return { ...position, strokeColor, strokeWidth: 2, dashPattern }
}

function scaleElement<E extends Position>(element: E, width: number, height: number): E {
  const { x1, y1, x2, y2 } = element
  return { ...element, x1: x1 * width, y1: y1 * height, x2: x2 * width, y2: y2 * height }
}

export function scaleElements<E extends Position>(
  elements: readonly E[],
  width: number,
  height: number,
): E[] {
  return elements.map(element => scaleElement(element, width, height))
}

/** Turns 65 minutes into "1:05". */
export function formatMinutes(minutes: number): string {
  return `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`
}
