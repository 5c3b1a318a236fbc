/*
 * Shows the ruler in a full-screen modal, as wide as the longer side of the available space. The
 * outer component handles the modal and collects the remaining ruler props into one object. The
 * inner one measures its area, sizes the content for landscape, and turns it if the area is higher
 * than wide.
 */
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { ModalProxy } from 'app/ui/components/Modal'
import { useComponentSize } from 'app/ui/hooks/useComponentSize'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { bold, Scaling, scaleFactor } from 'app/ui/theme'
import { StyleSheet, Text, View } from 'react-native'
import { LogRuler, type LogRulerProps } from './LogRuler'

/**
 * The omitted props can't be set by the caller. Width and size are decided in Block, and the date
 * is drawn as a title of its own.
 */
interface ZoomRulerProps
  extends Omit<LogRulerProps, 'width' | 'size' | 'logIssues' | 'headerText'> {
  visible: boolean
  /** Shown above the ruler. */
  dateString: string
  onClose?: PressAction
}

/**
 * Shows a day's graph along the long side of the screen. On a phone held upright, it is rotated.
 */
export function ZoomRuler({ visible, dateString, onClose, ...ruler }: ZoomRulerProps) {
  return (
    <ModalProxy
      visible={visible}
      rank="screen"
      fullScreen
      aria-label={dateString}
      onRequestClose={onClose}
    >
      <Block dateString={dateString} onClose={onClose} ruler={ruler} />
    </ModalProxy>
  )
}

interface BlockProps extends Pick<ZoomRulerProps, 'dateString' | 'onClose'> {
  ruler: LogRulerProps
}

/**
 * Rendering takes two passes. The first draws only the empty outer view, whose onLayout reports
 * the size, and the second adds the content. The outer view must therefore be rendered even while
 * area is undefined.
 */
function Block({ dateString, onClose, ruler }: BlockProps) {
  const [area, onLayout] = useComponentSize()
  const { width = 0, height = 0 } = area ?? {}
  // In an area of 360 by 720, the box is 720 wide and 360 high, with left -180 and top 180. That
  // puts its center on the area's center, so the quarter turn makes it cover the area exactly. In
  // an area of 720 by 360, both offsets are 0 and nothing is turned.
  const [long, short] = [Math.max(width, height), Math.min(width, height)]
  return (
    <View style={styles.area} onLayout={onLayout}>
      {area && (
        <View
          style={[
            styles.block,
            { width: long, height: short, left: (width - long) / 2, top: (height - short) / 2 },
            height > width && styles.turned,
          ]}
        >
          <Text style={styles.title}>{dateString}</Text>
          <LogRuler {...ruler} size="zoomed" width={long} />
          <Button
            text="CLOSE"
            width={120 * scaleFactor}
            height={44 * scaleFactor}
            borderRadius={22 * scaleFactor}
            fontSize={Scaling.fontSizes.normalText}
            leftIcon={<FontAwesomeIcon name="times-circle" size={Scaling.fontSizes.largeText} />}
            onPress={onClose}
          />
        </View>
      )}
    </View>
  )
}

/**
 * The absolute position lets the box be wider than its parent before it is turned, without the
 * flex layout shrinking or moving it.
 */
const styles = StyleSheet.create({
  area: { flex: 1, alignSelf: 'stretch', margin: 15 * scaleFactor },
  block: {
    position: 'absolute',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 20 * scaleFactor,
  },
  turned: { transform: [{ rotate: '-90deg' }] },
  title: bold('normalText'),
})
