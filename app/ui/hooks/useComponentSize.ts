import { useCallback, useState } from 'react'
import type { LayoutChangeEvent } from 'react-native'
import type { Size } from './dimensions'

/** The size of the view that gets the handler as its `onLayout`; nothing before it is measured. */
export function useComponentSize() {
  const [size, setSize] = useState<Size>()
  const onLayout = useCallback((event: LayoutChangeEvent) => {
    const { width, height } = event.nativeEvent.layout
    setSize(old => (old?.width === width && old.height === height ? old : { width, height }))
  }, [])
  return [size, onLayout] as const
}
