import { getMiles, type Point } from 'app/core/sphere'
import { blockSize } from './RoadNetwork'

/** The unit of stored coordinates, in degrees. */
const unit = 1e-3
/** How far from their true position shores can be drawn. Some cross the middle of a town. */
const shoreMiles = 2

export interface Shores {
  xs: Int32Array
  ys: Int32Array
  /** 1 for the first point of a line, which isn't connected to the point before it. */
  isStart: Uint8Array
  /** The shores of lakes start here. */
  landEnd: number
  /** The border of the United States starts here. */
  lakesEnd: number
  /** The box around the lines of each block: south, west, north, east. */
  boxes: Int32Array
}

type Area = 'land' | 'lakes' | 'unitedStates'

/** Measures how much water lies between two places, and knows the border of the United States. */
export class Coast {
  constructor(private readonly shores: Shores) {}

  /** Also returns false for the few US places that only Canadian roads lead to. */
  isInUnitedStates({ latitude, longitude }: Point) {
    return this.countAreas(longitude / unit, latitude / unit).unitedStates > 0
  }

  /**
   * Returns a function that measures how many miles of water lie between this place and another
   * one. A place that seems to be in the water near a shore counts as on land.
   */
  measureFrom(from: Point) {
    const [x, y] = [from.longitude / unit, from.latitude / unit]
    const atStart = this.countAreas(x, y)
    return (to: Point) => {
      const crossings = this.findCrossings(x, y, to.longitude / unit, to.latitude / unit)
      crossings.sort((a, b) => a.share - b.share)
      const areas = { ...atStart }
      const miles = getMiles(from, to)
      let [last, wet] = [0, 0]
      for (const { share, area, change } of [...crossings, crossingAtEnd]) {
        const isOnShore = last === 0 && share * miles < shoreMiles
        if ((areas.land <= 0 || areas.lakes > 0) && !isOnShore) wet += share - last
        last = share
        areas[area] += change
      }
      return wet * miles
    }
  }

  /**
   * Calls `onLine` for each line in the blocks that touch the box, with the index of its end point.
   */
  private visit(
    south: number,
    west: number,
    north: number,
    east: number,
    onLine: (end: number) => void,
  ) {
    const { xs, isStart, boxes } = this.shores
    for (let block = 0, side = 0; side < boxes.length; block++, side += 4) {
      if (boxes[side] > north || boxes[side + 1] > east) continue
      if (boxes[side + 2] < south || boxes[side + 3] < west) continue
      const end = Math.min(xs.length, (block + 1) * blockSize)
      for (let index = block * blockSize; index < end; index++) if (!isStart[index]) onLine(index)
    }
  }

  private getArea(line: number): Area {
    const { landEnd, lakesEnd } = this.shores
    return line < landEnd ? 'land' : line < lakesEnd ? 'lakes' : 'unitedStates'
  }

  /** Counts the areas of each kind that contain the point. Every line has its area on the left. */
  private countAreas(x: number, y: number) {
    const { xs, ys } = this.shores
    const areas: Record<Area, number> = { land: 0, lakes: 0, unitedStates: 0 }
    this.visit(y, Number.NEGATIVE_INFINITY, y, x, end => {
      const [fromY, toY] = [ys[end - 1], ys[end]]
      if (fromY > y === toY > y) return
      const fromX = xs[end - 1]
      const crossing = fromX + ((y - fromY) / (toY - fromY)) * (xs[end] - fromX)
      if (crossing < x) areas[this.getArea(end)] += toY > fromY ? -1 : 1
    })
    return areas
  }

  private findCrossings(x: number, y: number, toX: number, toY: number) {
    const { xs, ys } = this.shores
    const [width, height] = [toX - x, toY - y]
    const crossings: { share: number; area: Area; change: number }[] = []
    const [south, north] = y < toY ? [y, toY] : [toY, y]
    const [west, east] = x < toX ? [x, toX] : [toX, x]
    this.visit(south, west, north, east, end => {
      const [ax, ay, bx, by] = [xs[end - 1] - x, ys[end - 1] - y, xs[end] - x, ys[end] - y]
      const [sideA, sideB] = [width * ay - height * ax, width * by - height * bx]
      if (sideA > 0 === sideB > 0) return
      const along = sideA / (sideA - sideB)
      const [atX, atY] = [ax + along * (bx - ax), ay + along * (by - ay)]
      const share = (atX * width + atY * height) / (width * width + height * height)
      if (share > 0 && share < 1)
        crossings.push({ share, area: this.getArea(end), change: sideA > 0 ? 1 : -1 })
    })
    return crossings
  }
}

const crossingAtEnd = { share: 1, area: 'land', change: 0 } as const
