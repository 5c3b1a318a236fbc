import { backKey } from 'app/platform/backKey'
import { modality } from 'app/platform/modality'
import { Inert } from 'app/ui/components/Modal/Inert'
import { Colors } from 'app/ui/theme'
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { Animated, Easing, Pressable, StyleSheet, type View } from 'react-native'

interface DrawerProps {
  isOpen: boolean
  width: number
  menu: ReactNode
  onClose: () => void
  children: ReactNode
}

const openingTime = 250

/** A menu that slides over its children from the left. It stays drawn while closed, so it opens at once. */
export function Drawer({ isOpen, width, menu, onClose, children }: DrawerProps) {
  const [progress] = useState(() => new Animated.Value(0))
  const menuView = useRef<View>(null)

  useEffect(() => {
    Animated.timing(progress, {
      toValue: isOpen ? 1 : 0,
      duration: openingTime,
      easing: Easing.out(Easing.cubic),
      useNativeDriver: modality.animatesNatively,
    }).start()
  }, [isOpen, progress])

  useLayoutEffect(() => {
    if (!isOpen) return
    const leave = modality.enter(menuView.current!, onClose)
    const stopListening = backKey.listen(onClose)
    return () => {
      leave()
      stopListening()
    }
  }, [isOpen, onClose])

  const translateX = progress.interpolate({ inputRange: [0, 1], outputRange: [-width, 0] })
  return (
    <>
      <Inert isInert={isOpen} style={styles.content}>
        {children}
      </Inert>
      <Animated.View
        style={[StyleSheet.absoluteFill, styles.backdrop, { opacity: progress }]}
        pointerEvents={isOpen ? 'auto' : 'none'}
      >
        <Pressable style={styles.content} onPress={onClose} accessible={false} tabIndex={-1} />
      </Animated.View>
      <Animated.View
        ref={menuView}
        tabIndex={-1}
        style={[styles.menu, { width, transform: [{ translateX }] }]}
      >
        <Inert isInert={!isOpen} style={styles.content}>
          {menu}
        </Inert>
      </Animated.View>
    </>
  )
}

const styles = StyleSheet.create({
  content: { flex: 1 },
  backdrop: { backgroundColor: Colors.modalSemiTransBGColor },
  menu: { position: 'absolute', top: 0, bottom: 0, left: 0, maxWidth: '100%' },
})
