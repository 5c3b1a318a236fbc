import { modality } from 'app/platform/modality'
import { Colors } from 'app/ui/theme'
import { Children, type ReactNode, useRef, useState } from 'react'
import { Animated, type ScrollView, StyleSheet, View } from 'react-native'
import { TouchableWithoutFeedback } from './Touchables'

/** Pages side by side, and a row of dots that shows and selects the current one. */
export function PagedView({ children }: { children: ReactNode }) {
  const pages = Children.toArray(children)
  const scrollView = useRef<ScrollView>(null)
  const [width, setWidth] = useState(0)
  const [offset] = useState(() => new Animated.Value(0))
  const isMeasured = width > 0

  const showPage = (index: number) =>
    scrollView.current?.scrollTo({ x: index * width, animated: true })

  const getOpacity = (index: number) =>
    offset.interpolate({
      inputRange: [index - 1, index, index + 1].map(page => page * (width || 1)),
      outputRange: [0, 1, 0],
      extrapolate: 'clamp',
    })

  return (
    <View
      style={styles.container}
      onLayout={({ nativeEvent: { layout } }) => setWidth(layout.width)}
    >
      <Animated.ScrollView
        showsHorizontalScrollIndicator={false}
        showsVerticalScrollIndicator={false}
        scrollEventThrottle={16}
        ref={scrollView}
        horizontal
        pagingEnabled
        onScroll={Animated.event([{ nativeEvent: { contentOffset: { x: offset } } }], {
          useNativeDriver: modality.animatesNatively,
        })}
      >
        {pages.map((page, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: pages are known by their place
          <View key={index} style={[styles.page, { width }, !isMeasured && styles.waiting]}>
            {page}
          </View>
        ))}
      </Animated.ScrollView>
      <View pointerEvents="box-none" style={styles.strip}>
        {pages.map((_, index) => (
          <TouchableWithoutFeedback
            // biome-ignore lint/suspicious/noArrayIndexKey: pages are known by their place
            key={index}
            aria-label={`Page ${index + 1} of ${pages.length}`}
            hitSlop={12}
            onPress={() => showPage(index)}
            style={styles.dot}
          >
            <Animated.View style={[styles.disc, { opacity: getOpacity(index) }]} />
          </TouchableWithoutFeedback>
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  container: { flex: 1 },
  page: { flexGrow: 1 },
  /** Else the pages would lie squeezed on each other for a moment. */
  waiting: { opacity: 0 },
  strip: {
    position: 'absolute',
    bottom: 0,
    left: 0,
    right: 0,
    margin: 4,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
  },
  dot: {
    width: 11,
    height: 11,
    margin: 4,
    borderWidth: 1.5,
    borderRadius: 5.5,
    borderColor: Colors.backgroundColor,
    alignItems: 'center',
    justifyContent: 'center',
  },
  disc: { width: 9, height: 9, borderRadius: 4.5, backgroundColor: Colors.backgroundColor },
})
