import { type RefObject, useLayoutEffect, useRef } from 'react'
import { Platform, type ScrollView } from 'react-native'

/**
 * Keeps the reading position in a list that is measured from its end, even if something below
 * changes its height. Phones and most browsers do that themselves.
 */
export function useSteadyReading(list: RefObject<ScrollView | null>) {
  const held = useRef<{ row: Element; distance: number }>(null)
  useLayoutEffect(() => {
    if (Platform.OS !== 'web' || CSS.supports('overflow-anchor', 'auto')) return
    const scroller: HTMLElement = list.current!.getScrollableNode()
    const getBottom = (element: Element) => element.getBoundingClientRect().bottom
    const getDistance = (row: Element) => getBottom(scroller.firstElementChild!) - getBottom(row)

    if (held.current?.row.isConnected && scroller.scrollTop !== 0) {
      const growth = getDistance(held.current.row) - held.current.distance
      // The heights of rows that aren't rendered are rounded.
      if (Math.abs(growth) > 1) scroller.scrollTop -= growth
    }
    const end = getBottom(scroller)
    const rows = [...scroller.querySelectorAll('[role=article]')]
    const row = rows.findLast(element => element.getBoundingClientRect().top < end)
    held.current = row ? { row, distance: getDistance(row) } : null
  })
}
