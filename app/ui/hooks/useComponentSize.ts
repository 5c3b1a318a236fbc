import { useCallback, useState } from 'react'
import type { LayoutChangeEvent } from 'react-native'
import type { Size } from './dimensions'

/**
 * Returns a view's size and the handler for its `onLayout`. The size is undefined until it is
 * measured.
 */
export function useComponentSize() {
  const [size, setSize] = useState<Size>()
  const onLayout = useCallback((event: LayoutChangeEvent) => {
    const { width, height } = event.nativeEvent.layout
    setSize(old => (old?.width === width && old.height === height ? old : { width, height }))
  }, [])
  return [size, onLayout] as const
}
