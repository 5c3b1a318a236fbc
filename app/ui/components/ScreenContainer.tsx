/*
 * Pads its outer view by the safe area insets, measures the inner view and hands its size to the
 * children through MainViewDimensionsContext. Descendants that read the context thus lay
 * themselves out in the padded area and not in the whole window.
 */
import { MainViewDimensionsContext } from 'app/ui/hooks/dimensions'
import { useComponentSize } from 'app/ui/hooks/useComponentSize'
import { CommonStyles } from 'app/ui/theme'
import { type ReactNode, useContext } from 'react'
import { View } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'

export interface ScreenContainerProps {
  showOverflow?: boolean
  children?: ReactNode
}

/** Keeps its content clear of the notch and system bars, and provides the remaining size to it. */
export function ScreenContainer({ showOverflow = false, children }: ScreenContainerProps) {
  // The context is null without a provider, and then no padding is added.
  const insets = useContext(SafeAreaInsetsContext)
  const [size, onLayout] = useComponentSize()
  return (
    <View
      style={[
        CommonStyles.container,
        insets && {
          paddingTop: insets.top,
          paddingRight: insets.right,
          paddingBottom: insets.bottom,
          paddingLeft: insets.left,
        },
      ]}
    >
      <View style={{ flex: 1, overflow: showOverflow ? 'visible' : 'hidden' }} onLayout={onLayout}>
        <MainViewDimensionsContext value={size}>{children}</MainViewDimensionsContext>
      </View>
    </View>
  )
}
