import type { Size } from 'app/ui/hooks/dimensions'

/** Returns the size at which a photo fills the box. Small photos are at most doubled in size. */
export function fitPhoto(width: number, height: number, box: Size): Size {
  const reduction = Math.max(width / box.width, height / box.height)
  if (!(reduction > 0)) return box
  const scale = 1 / Math.max(0.5, reduction)
  return { width: Math.round(width * scale), height: Math.round(height * scale) }
}
