import { backKey } from 'app/platform/backKey'
import { modality } from 'app/platform/modality'
import { MovingView } from 'app/platform/movingView'
import { Inert } from 'app/ui/components/Modal/Inert'
import { Colors } from 'app/ui/theme'
import { type ReactNode, useDeferredValue, useLayoutEffect, useRef } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'

interface DrawerProps {
  isOpen: boolean
  /**
   * True if the children show what was chosen in the menu. Until then, an empty sheet covers them.
   */
  isReady: boolean
  width: number
  menu: ReactNode
  onClose: () => void
  children: ReactNode
}

/**
 * Shows a menu over its children, from the left. It stays rendered while closed, so that it opens
 * at once.
 */
export function Drawer({ isOpen, isReady, width, menu, onClose, children }: DrawerProps) {
  const menuView = useRef<View>(null)
  // When the app starts, the menu is half of everything to render, and isn't visible yet.
  const drawnMenu = useDeferredValue(menu, null)

  useLayoutEffect(() => {
    if (!isOpen) return
    const leave = modality.enter(menuView.current!, onClose)
    const stopListening = backKey.listen(onClose)
    return () => {
      leave()
      stopListening()
    }
  }, [isOpen, onClose])

  return (
    <>
      <Inert isInert={isOpen || !isReady} style={styles.fill}>
        {children}
      </Inert>
      {!isReady && <View style={[StyleSheet.absoluteFill, styles.sheet]} />}
      <MovingView
        away="faded"
        isAway={!isOpen}
        style={[StyleSheet.absoluteFill, styles.backdrop]}
        pointerEvents={isOpen ? 'auto' : 'none'}
      >
        <Pressable style={styles.fill} onPress={onClose} accessible={false} tabIndex={-1} />
      </MovingView>
      <MovingView
        ref={menuView}
        away="left"
        isAway={!isOpen}
        tabIndex={-1}
        style={[styles.menu, { width }]}
      >
        <Inert isInert={!isOpen} style={styles.fill}>
          {drawnMenu}
        </Inert>
      </MovingView>
    </>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  sheet: { backgroundColor: Colors.backgroundColor },
  backdrop: { backgroundColor: Colors.modalSemiTransBGColor },
  menu: { position: 'absolute', top: 0, bottom: 0, left: 0, maxWidth: '100%', outlineWidth: 0 },
})
