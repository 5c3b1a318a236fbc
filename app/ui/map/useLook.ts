import type { MapCanvasHandle, MapLook } from 'app/platform/mapCanvas/types'
import { type RefObject, useEffect, useRef } from 'react'
import { getMove } from './camera'

/** Shows this part of the map, and moves the map when it changes. */
export function useLook(canvas: RefObject<MapCanvasHandle | null>, look: MapLook | undefined) {
  const last = useRef<MapLook>(null)
  const arrival = useRef(0)
  useEffect(() => {
    if (!look) return
    const move = last.current ? getMove(last.current, look) : { duration: 0 }
    last.current = look
    if (!move) return
    const now = Date.now()
    // The truck may send a new position before the map has arrived at the previous one.
    const duration = Math.max(move.duration, arrival.current - now)
    if (!move.isSteady) arrival.current = now + duration
    canvas.current?.look({ ...look, ...move, duration })
  }, [canvas, look])
  // When the map is visible again after a while, it jumps to the truck instead of traveling to it.
  useEffect(
    () => () => {
      last.current = null
    },
    [],
  )
}
