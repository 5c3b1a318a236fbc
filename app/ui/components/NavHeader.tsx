/*
 * Lays out a screen's header bar in three slots: a button or custom element on each side, and the
 * title between them. Each slot takes a ready element or plain props, which the render helpers
 * turn into the standard button or title. An enabled left button that isn't the menu also hands
 * its handler to `useBackAction`, and is exempt from the value that `MovingContext` passes down.
 */
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { useBackAction } from 'app/ui/navigation/RouteContext'
import { CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { isValidElement, type ReactElement, use } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { IconButton } from './IconButton'
import { type IconElement, recolorIcon } from './Icons'
import { MovingContext } from './Touchables'

export interface NavHeaderButtonProps {
  color: string
  text: string
  icon: IconElement
  width?: number
  height?: number
  /**
   * In the left slot, a button without this key doesn't count as leading back.
   */
  onPress?: PressAction
  disabled?: boolean
}

export interface NavHeaderProps {
  left?: ReactElement | NavHeaderButtonProps | false
  title?: ReactElement | { text: string; subText?: string } | string | false
  right?: ReactElement | NavHeaderButtonProps | false
}

export function NavHeader({ left, title, right }: NavHeaderProps) {
  // A ready element keeps its handler inside its own `props`, so it fails the `in` test. `{ text:
  // 'BACK', onPress }` passes, but the same object with the text 'MENU' or with `disabled` set
  // doesn't.
  const leadsBack = left && 'onPress' in left && left.text !== 'MENU' && !left.disabled
  // Called on every render, with undefined if nothing leads back, because a hook must not be
  // conditional.
  useBackAction(leadsBack ? left.onPress : undefined)
  // The right button is outside the inner provider and keeps this value.
  const isMoving = use(MovingContext)
  return (
    <View style={[CommonStyles.navHeader, CommonStyles.headerView, styles.bar]}>
      <View style={styles.slot}>
        {/* The back button works even while the truck is moving. */}
        <MovingContext value={isMoving && !leadsBack}>{renderButton(left)}</MovingContext>
      </View>
      <View style={[styles.slot, styles.title]}>{renderTitle(title)}</View>
      <View style={styles.slot}>{renderButton(right)}</View>
    </View>
  )
}

export function NavHeaderButton({
  color,
  icon,
  width = slotSize,
  height = slotSize,
  ...props
}: NavHeaderButtonProps) {
  return (
    <IconButton
      {...props}
      width={width}
      height={height}
      color={color}
      image={recolorIcon(icon, color)}
      fontSize={headerNavButtonText}
    />
  )
}

/** Keeps the title centered if one side has no button. */
export function NavHeaderBlankButton({ width = slotSize, height = slotSize }) {
  return <View style={[CommonStyles.transparentBG, { width, height }]} />
}

export function NavHeaderTitle({
  titleText,
  titleSubText,
}: {
  titleText: string
  titleSubText?: string
}) {
  return (
    <View style={CommonStyles.navHeaderTitleView}>
      <Text
        role="heading"
        maxFontSizeMultiplier={largestTitle}
        style={[CommonStyles.futuraMedium, CommonStyles.headerTitleText, styles.titleText]}
      >
        {titleText}
      </Text>
      {titleSubText !== undefined && (
        <Text
          maxFontSizeMultiplier={largestTitle}
          style={[CommonStyles.futuraMedium, CommonStyles.headerTitleSubText]}
        >
          {titleSubText}
        </Text>
      )}
    </View>
  )
}

function renderButton(button: NavHeaderProps['left']) {
  if (!button) return <NavHeaderBlankButton />
  return isValidElement(button) ? button : <NavHeaderButton {...button} />
}

function renderTitle(title: NavHeaderProps['title']) {
  // An empty string ends here too, so it produces no heading.
  if (!title) return null
  if (isValidElement(title)) return title
  // A plain string has no `subText`, which leaves out the second line.
  const { text, subText } = typeof title === 'string' ? { text: title } : title
  return <NavHeaderTitle titleText={text} titleSubText={subText} />
}

/**
 * Limits how much the title grows with the system's text size, because the bar takes space from the
 * screen.
 */
const largestTitle = 1.3

const { headerNavButtonText, headerTitleText } = Scaling.fontSizes
/**
 * Buttons and blanks share this default, so an empty side is as wide as one with a standard
 * button.
 */
const slotSize = 50 * scaleFactor

const styles = StyleSheet.create({
  bar: { paddingHorizontal: 4 * scaleFactor },
  slot: { flexDirection: 'row', alignItems: 'center' },
  title: { flexShrink: 1 },
  // Two lines have to fit into the bar.
  titleText: { lineHeight: 1.25 * headerTitleText },
})
