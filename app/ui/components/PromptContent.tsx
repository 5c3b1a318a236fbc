/*
 * Stacks a prompt's scrolling text, a divider and a row of equally wide buttons. The text part
 * tracks its visible height, its full height and the scroll position, and from these three it
 * derives whether the arrow is shown.
 */
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, scaleFactor } from 'app/ui/theme'
import { type ReactNode, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { IonIcon } from './GlyphIcons'
import { Spacer } from './Spacer'
import { TextButton } from './TextButton'

export interface PromptContentProps {
  /** From left to right. */
  buttons: readonly { text: string; onPress?: PressAction }[]
  children: ReactNode
}

/**
 * Shows a prompt's text and buttons. In a short window, the text scrolls and the buttons stay
 * visible.
 */
export function PromptContent({ buttons, children }: PromptContentProps) {
  // Texts serve as React keys and must differ within one prompt.
  return (
    <>
      <PromptText>{children}</PromptText>
      <Spacer height={scaleFactor} color={Colors.dividerColor} />
      <View style={styles.row}>
        {buttons.map(({ text, onPress }) => (
          <View key={text} style={styles.button}>
            <TextButton
              text={text}
              textStyle={styles.text}
              // Two buttons have to fit side by side.
              maxFontSizeMultiplier={1.4}
              paddingVertical={14 * scaleFactor}
              onPress={onPress}
            />
          </View>
        ))}
      </View>
    </>
  )
}

/**
 * Shows an arrow if there is more text below. Otherwise, a line at the bottom edge looks like the
 * last one.
 */
function PromptText({ children }: { children: ReactNode }) {
  const [height, setHeight] = useState(0)
  const [fullHeight, setFullHeight] = useState(0)
  const [offset, setOffset] = useState(0)
  // What remains below has to be at least the bottom padding, or else only empty space is hidden.
  // With a scale factor of 1, a height of 200 and a full height of 400, the arrow shows up to an
  // offset of 180 and disappears beyond it. The test for a positive height keeps it away until the
  // layout is known.
  const hasMore = height > 0 && fullHeight - offset - height >= marginBelow
  return (
    <View style={styles.body}>
      <ScrollView
        style={styles.body}
        contentContainerStyle={styles.content}
        onLayout={event => setHeight(event.nativeEvent.layout.height)}
        onContentSizeChange={(_, newHeight) => setFullHeight(newHeight)}
        onScroll={event => setOffset(event.nativeEvent.contentOffset.y)}
        scrollEventThrottle={100}
      >
        {children}
      </ScrollView>
      {hasMore && (
        <View role="img" aria-label="More below" pointerEvents="none" style={styles.more}>
          <IonIcon name="ios-arrow-down" size={arrowSize} color={Colors.backgroundColor} />
        </View>
      )}
    </View>
  )
}

/**
 * Serves as the content's bottom padding and as the arrow's threshold, which have to agree.
 */
const marginBelow = 20 * scaleFactor
const arrowSize = Math.round(14 * scaleFactor)

/**
 * `body` is on both the wrapper and the scroll view. It takes the height of the text, but may
 * shrink, which leaves room for the buttons in a short window.
 */
const styles = StyleSheet.create({
  body: { alignSelf: 'stretch', flexGrow: 0, flexShrink: 1 },
  content: { alignItems: 'center', paddingBottom: marginBelow },
  more: {
    position: 'absolute',
    right: 8 * scaleFactor,
    bottom: 6 * scaleFactor,
    width: 22 * scaleFactor,
    height: 22 * scaleFactor,
    borderRadius: 11 * scaleFactor,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.goldColor,
  },
  row: {
    alignSelf: 'stretch',
    flexDirection: 'row',
    gap: 4 * scaleFactor,
  },
  button: { flex: 1 },
  text: { ...CommonStyles.sansExtrabold, ...CommonStyles.errorModalClickableText },
})
