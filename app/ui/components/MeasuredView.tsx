import type { Size } from 'app/ui/hooks/dimensions'
import { useComponentSize } from 'app/ui/hooks/useComponentSize'
import type { ReactNode } from 'react'
import { View } from 'react-native'

/** Fills its parent and draws its content once it knows how much room there is. */
export function MeasuredView({ children }: { children: (size: Size) => ReactNode }) {
  const [size, onLayout] = useComponentSize()
  return (
    <View style={{ flex: 1, alignSelf: 'stretch' }} onLayout={onLayout}>
      {size && children(size)}
    </View>
  )
}
