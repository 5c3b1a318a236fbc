import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { View } from 'react-native'
import { BusyView, getNewestReason } from './BusyView'
import { ModalProxy } from './Modal'

interface BusyOverlayProps {
  isBusy: boolean
  reasons?: readonly string[]
  /**
   * How long the overlay stays after it appears or shows a new reason, in ms. Prevents flickering.
   */
  minDisplayTime?: number
  /** If set, the driver can cancel the work. */
  onCancel?: () => unknown
  children?: ReactNode
}

const noReasons: readonly string[] = []

/** Covers the app while an action holds a busy flag, and shows the reason. */
export function BusyController({ children }: { children?: ReactNode }) {
  const dispatch = useAppDispatch()
  const { cancellation, isBusy, reasons } = useAppSelector(state => state.busy)
  return (
    <BusyOverlay
      isBusy={isBusy}
      reasons={reasons}
      onCancel={cancellation ? () => dispatch(cancellation.action) : undefined}
    >
      {children}
    </BusyOverlay>
  )
}

export function BusyOverlay({
  isBusy,
  reasons = noReasons,
  minDisplayTime = 300,
  onCancel,
  children,
}: BusyOverlayProps) {
  // The latest reasons, until the overlay disappears.
  const [held, setHeld] = useState<readonly string[] | null>(null)
  useEffect(() => {
    if (isBusy) setHeld(reasons)
  }, [isBusy, reasons])

  const lastStart = useRef(0)
  const lastCount = useRef(0)
  useEffect(() => {
    const count = isBusy ? reasons.length + 1 : 0
    if (count > lastCount.current) lastStart.current = performance.now()
    lastCount.current = count
  }, [isBusy, reasons])

  useEffect(() => {
    if (isBusy) return
    const left = lastStart.current + minDisplayTime - performance.now()
    const timer = setTimeout(() => setHeld(null), left > 0 ? left : minDisplayTime)
    return () => clearTimeout(timer)
  }, [isBusy, minDisplayTime])

  const shownReasons = isBusy ? reasons : (held ?? noReasons)
  return (
    <View style={{ flex: 1 }}>
      {children}
      <ModalProxy
        rank="busy"
        visible={isBusy || held !== null}
        aria-label={getNewestReason(shownReasons)}
      >
        <BusyView reasons={shownReasons} onCancel={onCancel} />
      </ModalProxy>
    </View>
  )
}
