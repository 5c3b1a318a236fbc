/*
 * Draws a hexagon as an SVG polygon and centers a text or block over it in a pressable area. The
 * width alone determines the shape, and the same height formula serves the touchable, the drawing
 * and its corners, so they fit together.
 */
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { CommonStyles } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, Text, type TextStyle, View } from 'react-native'
import { Polygon, Svg } from 'react-native-svg'
import { TouchableOpacity, type TouchableProps } from './Touchables'

export interface HexagonButtonProps extends Omit<TouchableProps, 'style' | 'children'> {
  /** The height is calculated from this. */
  width: number
  bgColor: string
  /** Applies to the hexagon only, not to its content. */
  bgOpacity?: number
  text?: string
  textStyle?: StyleProp<TextStyle>
  /** Replaces the text. */
  block?: ReactNode
  onPress?: PressAction
  disabled?: boolean
}

/** Shows a regular hexagon with a corner at the top. */
export function HexagonButton({
  width,
  bgColor,
  bgOpacity = 1,
  text = '',
  textStyle,
  block,
  ...touchable
}: HexagonButtonProps) {
  const height = getHexagonHeight(width)
  return (
    <TouchableOpacity {...touchable} style={{ width, height }}>
      <Svg width={width} height={height} opacity={bgOpacity} aria-hidden>
        <Polygon points={getHexagonPoints(width)} fill={bgColor} stroke={bgColor} />
      </Svg>
      <View style={[StyleSheet.absoluteFill, CommonStyles.verticalContainer]}>
        {block ?? (
          <Text allowFontScaling={false} style={[styles.text, textStyle]}>
            {text}
          </Text>
        )}
      </View>
    </TouchableOpacity>
  )
}

/**
 * The width is measured between the two vertical sides, and the height between the top and bottom
 * corners: a width of 100 gives about 115.5.
 */
export const getHexagonHeight = (width: number) => (2 * width) / Math.sqrt(3)

/**
 * Lists the corners clockwise from the top. For a width of 100 the vertical sides run from about
 * 28.9 to 86.6.
 */
function getHexagonPoints(width: number) {
  const height = getHexagonHeight(width)
  const corners = [
    [width / 2, 0],
    [width, height / 4],
    [width, (3 * height) / 4],
    [width / 2, height],
    [0, (3 * height) / 4],
    [0, height / 4],
  ]
  // Joining turns each pair into 'x,y', so the result starts with '50,0 100,28.8', the format for
  // SVG points.
  return corners.join(' ')
}

const styles = StyleSheet.create({ text: { ...CommonStyles.openSansFont, textAlign: 'center' } })
