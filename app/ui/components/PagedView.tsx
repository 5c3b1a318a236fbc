/*
 * Lets the user swipe through pages that each fill the view, with dots laid over one side. The
 * container's layout event supplies the page length, on which the page sizes, the scroll targets
 * and the dots' fading all depend. No state holds the current page: scrolling moves one animated
 * offset, and each dot derives its opacity from it. Pressing a dot merely scrolls, so swipes and
 * presses update the dots in the same way.
 */
import { modality } from 'app/platform/modality'
import { Colors } from 'app/ui/theme'
import { Children, type ReactNode, useRef, useState } from 'react'
import {
  Animated,
  type ScrollView,
  type ScrollViewProps,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { TouchableWithoutFeedback } from './Touchables'

/**
 * A caller's `pagingEnabled` or `onScroll` has no effect, because the view sets its own after
 * spreading the other props.
 */
export interface PagedViewProps extends ScrollViewProps {
  horizontal?: boolean
  /** The side on which the dots are shown. */
  indicatorPosition?: 'none' | 'top' | 'bottom' | 'left' | 'right'
  indicatorColor?: string
  /** Opacity of the dots for pages that aren't shown. */
  indicatorOpacity?: number
  /**
   * Drawn on the outer ring, which doesn't fade along with the disc inside.
   */
  indicatorBorderColor?: string
  /**
   * Stops presses on the dots, but pages can still be swiped.
   */
  indicatorDisabled?: boolean
  indicatorContainerStyle?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** Shows pages side by side, and a row of dots that shows and selects the current page. */
export function PagedView({
  horizontal = true,
  indicatorPosition = horizontal ? 'bottom' : 'right',
  indicatorColor = Colors.backgroundColor,
  indicatorOpacity = 0.3,
  indicatorBorderColor = Colors.transparentColor,
  indicatorDisabled,
  indicatorContainerStyle,
  children,
  style,
  ...scrollProps
}: PagedViewProps) {
  // `toArray` drops null and false children, so a page that is left out conditionally gets no dot
  // either.
  const pages = Children.toArray(children)
  const scrollView = useRef<ScrollView>(null)
  // Width or height, depending on `horizontal`; 0 until the first layout event.
  const [pageLength, setPageLength] = useState(0)
  // Kept in state so that the same value survives each render, as scroll events and dots must
  // share it.
  const [offset] = useState(() => new Animated.Value(0))
  const axis = horizontal ? 'x' : 'y'
  const pageSize = horizontal ? { width: pageLength } : { height: pageLength }
  const isMeasured = pageLength > 0
  // Until the pages have a size, they are all in one place, and Safari would stay at the last one.
  const renderedPages = isMeasured ? pages : pages.slice(0, 1)

  // With pages 300 long, index 2 scrolls to 600.
  const showPage = (index: number) =>
    scrollView.current?.scrollTo({ [axis]: index * pageLength, animated: true })

  // With pages 300 long, the dot of index 1 gets the input range 0, 300, 600. It is opaque at 300
  // and has an opacity of 0.65 at 150, halfway to its neighbor. Without `clamp`, the opacity would
  // continue to -0.4 at 900. The fallback to 1 keeps the three inputs distinct before the layout
  // is known.
  const getOpacity = (index: number) =>
    offset.interpolate({
      inputRange: [index - 1, index, index + 1].map(page => page * (pageLength || 1)),
      outputRange: [indicatorOpacity, 1, indicatorOpacity],
      extrapolate: 'clamp',
    })

  return (
    <View
      style={[styles.container, style]}
      onLayout={({ nativeEvent: { layout } }) =>
        setPageLength(horizontal ? layout.width : layout.height)
      }
    >
      <Animated.ScrollView
        showsHorizontalScrollIndicator={false}
        showsVerticalScrollIndicator={false}
        scrollEventThrottle={16}
        {...scrollProps}
        ref={scrollView}
        horizontal={horizontal}
        pagingEnabled
        onScroll={Animated.event([{ nativeEvent: { contentOffset: { [axis]: offset } } }], {
          useNativeDriver: modality.animatesNatively,
        })}
      >
        {renderedPages.map((page, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: pages have a fixed order
          <View key={index} style={[styles.page, pageSize, !isMeasured && styles.waiting]}>
            {page}
          </View>
        ))}
      </Animated.ScrollView>
      {indicatorPosition !== 'none' && (
        <View
          pointerEvents="box-none"
          style={[styles.strip, strips[indicatorPosition], indicatorContainerStyle]}
        >
          {pages.map((_, index) => (
            <TouchableWithoutFeedback
              // biome-ignore lint/suspicious/noArrayIndexKey: pages have a fixed order
              key={index}
              aria-label={`Page ${index + 1} of ${pages.length}`}
              disabled={indicatorDisabled}
              hitSlop={12}
              onPress={() => showPage(index)}
              style={[styles.dot, { borderColor: indicatorBorderColor }]}
            >
              <Animated.View
                style={[
                  styles.disc,
                  { backgroundColor: indicatorColor, opacity: getOpacity(index) },
                ]}
              />
            </TouchableWithoutFeedback>
          ))}
        </View>
      )}
    </View>
  )
}

/**
 * The ring's two 1.5 borders leave 8 of its 11 free, and the disc is 9 wide, so no gap shows
 * between them.
 */
const styles = StyleSheet.create({
  container: { flex: 1 },
  page: { flexGrow: 1 },
  /** Hides the first page until its size is known, because it is squeezed before that. */
  waiting: { opacity: 0 },
  strip: { position: 'absolute', margin: 4, alignItems: 'center', justifyContent: 'center' },
  dot: {
    width: 11,
    height: 11,
    margin: 4,
    borderWidth: 1.5,
    borderRadius: 5.5,
    alignItems: 'center',
    justifyContent: 'center',
  },
  disc: { width: 9, height: 9, borderRadius: 4.5 },
})

/**
 * Pinning a strip to three edges makes it span its side, with the dots centered along it. The left
 * and right strips keep the default column direction.
 */
const strips = StyleSheet.create({
  top: { top: 0, left: 0, right: 0, flexDirection: 'row' },
  bottom: { bottom: 0, left: 0, right: 0, flexDirection: 'row' },
  left: { left: 0, top: 0, bottom: 0 },
  right: { right: 0, top: 0, bottom: 0 },
})
