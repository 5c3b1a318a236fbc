/*
 * Supplies the greeting and the wide button for screens that help a driver find a carrier. Both
 * put their content into the same centered block, so greeting and buttons line up and keep equal
 * spacing when a screen stacks them.
 */
import { Button, type ButtonProps } from 'app/ui/components/Button'
import { FontAwesomeIcon, type FontAwesomeName } from 'app/ui/components/GlyphIcons'
import { Images } from 'app/ui/components/Images'
import { screenStyles } from 'app/ui/screens/shared/styles'
import { bold, Colors, Scaling, scaleFactor } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { Image, StyleSheet, Text, View } from 'react-native'

/** Greets a driver who has an account but no carrier yet. The children explain how to find one. */
export function WelcomeAboard({ children }: { children: ReactNode }) {
  return (
    <View style={styles.block}>
      <View style={styles.frame}>
        <Image source={Images.Badge} style={styles.badge} />
      </View>
      <Text role="heading" style={styles.title}>
        WELCOME ABOARD!
      </Text>
      {children}
    </View>
  )
}

/**
 * Only the text and the press handler can be passed on to the button. Size and icon style are
 * fixed here to keep such buttons alike.
 */
interface WelcomeButtonProps extends Pick<ButtonProps, 'text' | 'onPress'> {
  /** Shown above the button. Says which drivers need the button. */
  question?: string
  icon: FontAwesomeName
}

/**
 * Draws the question and its button as one block. Without a question the block holds just the
 * button, with no gap above it.
 */
export function WelcomeButton({ question, icon, ...props }: WelcomeButtonProps) {
  return (
    <View style={styles.block}>
      {question && <Text style={screenStyles.centeredText}>{question}</Text>}
      <Button
        {...props}
        width={240 * scaleFactor}
        height={44 * scaleFactor}
        fontSize={normalText}
        leftIcon={<FontAwesomeIcon name={icon} size={normalText} />}
      />
    </View>
  )
}

const { normalText } = Scaling.fontSizes

const frameSize = 100 * scaleFactor
/**
 * The badge is a square inside the round frame. With a frame of 100 it measures 100 * 94 / 149,
 * about 63, and its diagonal of about 89 still fits within the circle.
 */
const badgeSize = (frameSize * 94) / 149

const styles = StyleSheet.create({
  block: { alignItems: 'center', gap: 12 * scaleFactor, paddingVertical: 10 * scaleFactor },
  frame: {
    width: frameSize,
    height: frameSize,
    borderRadius: frameSize / 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.darkGrayColor,
  },
  badge: { width: badgeSize, height: badgeSize },
  title: bold('largeText', Colors.goldColor),
})
