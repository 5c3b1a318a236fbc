import type { MapCanvasHandle, MapLook } from 'app/platform/mapCanvas/types'
import { type RefObject, useEffect, useRef } from 'react'
import { getMove } from './camera'

/** Has the map look there, and go along when that changes. */
export function useLook(canvas: RefObject<MapCanvasHandle | null>, look: MapLook | undefined) {
  const last = useRef<MapLook>(null)
  const arrival = useRef(0)
  useEffect(() => {
    if (!look) return
    const move = last.current ? getMove(last.current, look) : { duration: 0 }
    last.current = look
    if (!move) return
    const now = Date.now()
    // The truck drives on while the map is still on its way to it.
    const duration = Math.max(move.duration, arrival.current - now)
    if (!move.isSteady) arrival.current = now + duration
    canvas.current?.look({ ...look, ...move, duration })
  }, [canvas, look])
  // Seen again after a while, it doesn't travel after the truck, it is there.
  useEffect(
    () => () => {
      last.current = null
    },
    [],
  )
}
