import { RouteContext } from 'app/ui/navigation/RouteContext'
import { use, useContext, useLayoutEffect, useRef } from 'react'
import { ModalContext } from './ModalProvider'
import type { Rank } from './ModalQueue'
import type { ModalSettings } from './ModalView'

export interface ModalProxyProps extends ModalSettings {
  visible?: boolean
  /**
   * Modals of the same rank are shown one after another. The driver has to answer a "question" in
   * time.
   */
  rank?: Rank
}

/**
 * Shows its content as a modal while `visible`, and draws nothing in its own place. If another
 * screen covers this one, the modal closes or waits, because it is about something that the driver
 * can't see.
 */
export function ModalProxy({ visible = false, rank = 'prompt', ...settings }: ModalProxyProps) {
  const queue = useContext(ModalContext)
  if (!queue) throw new Error('ModalProxy stands outside a ModalProvider')
  const id = useRef<number>(undefined)
  const isShown = visible && !use(RouteContext)?.isCovered

  useLayoutEffect(() => {
    if (id.current !== undefined && !isShown) {
      queue.remove(id.current)
      id.current = undefined
    } else if (id.current !== undefined) {
      queue.update(id.current, settings)
    } else if (isShown) {
      id.current = queue.enqueue(rank, settings)
    }
  })

  useLayoutEffect(
    () => () => {
      if (id.current !== undefined) queue.remove(id.current)
      id.current = undefined
    },
    [queue],
  )
  return null
}
