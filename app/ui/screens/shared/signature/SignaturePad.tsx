import { assert } from 'app/core/assert'
import { isPng } from 'app/core/isPng'
import { Colors } from 'app/ui/theme'
import { memo, type Ref, useImperativeHandle, useRef, useState } from 'react'
import { type GestureResponderEvent, StyleSheet, View, type ViewStyle } from 'react-native'
import { Path, Rect, Svg } from 'react-native-svg'
import { beginStroke, extendStroke, getPaths, noInk } from './ink'

export interface SignaturePadHandle {
  /** Returns the drawing as a PNG in Base64. */
  toPng(): Promise<string>
}

interface SignaturePadProps {
  /** The height depends on it. */
  width: number
  onStroke: () => void
  ref: Ref<SignaturePadHandle>
}

/** The picture's size in pixels, regardless of the pad's size. */
const picture = { width: 600, height: 240 }

/** Lets the signer draw with a finger or the mouse. To start a new drawing, change the `key`. */
export function SignaturePad({ width, onStroke, ref }: SignaturePadProps) {
  const [ink, setInk] = useState(noInk)
  const drawing = useRef<Svg>(null)
  /** The finger that is drawing, and the pad's position on the page. */
  const pen = useRef({ identifier: '', left: 0, top: 0 })
  const scale = picture.width / width

  useImperativeHandle(ref, () => ({
    async toPng() {
      const data = await new Promise<string>(resolve =>
        drawing.current!.toDataURL(resolve, picture),
      )
      const png = data.replace(/\s/g, '')
      assert(isPng(png), 'The signature could not be turned into a picture. Please try again.')
      return png
    },
  }))

  const begin = ({ nativeEvent }: GestureResponderEvent) => {
    // The latest finger draws, because the first one may be the hand that rests on the phone.
    const touch = nativeEvent.changedTouches[0]
    const { identifier, pageX, pageY, locationX, locationY } = touch
    pen.current = { identifier, left: pageX - locationX, top: pageY - locationY }
    setInk(old => beginStroke(old, { x: locationX * scale, y: locationY * scale }))
    onStroke()
  }
  const move = ({ nativeEvent }: GestureResponderEvent) => {
    const { identifier, left, top } = pen.current
    const touch = nativeEvent.changedTouches.find(touch => touch.identifier === identifier)
    if (!touch) return
    const point = { x: (touch.pageX - left) * scale, y: (touch.pageY - top) * scale }
    setInk(old => extendStroke(old, point))
  }

  return (
    <View
      accessible
      role="img"
      aria-label={ink.growing ? 'Your drawn signature' : 'Area to draw your signature in'}
      style={[styles.pad, stillPage, { width, height: width / 2.5 }]}
      onStartShouldSetResponder={yes}
      onResponderGrant={yes}
      onResponderTerminationRequest={no}
      onResponderStart={begin}
      onResponderMove={move}
    >
      <Svg
        ref={drawing}
        width={width}
        height={width / 2.5}
        viewBox={`0 0 ${picture.width} ${picture.height}`}
        pointerEvents="none"
      >
        <Rect {...picture} fill={Colors.pureWhiteColor} />
        {getPaths(ink).map((path, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: paths are only added
          <Line key={index} path={path} />
        ))}
      </Svg>
    </View>
  )
}

const Line = memo(({ path }: { path: string }) => (
  <Path
    d={path}
    fill="none"
    stroke={Colors.blackColor}
    strokeWidth={4}
    strokeLinecap="round"
    strokeLinejoin="round"
  />
))

const yes = () => true
const no = () => false

/** Keeps browsers from scrolling the page or selecting text. */
const stillPage = { touchAction: 'none', userSelect: 'none' } as ViewStyle

const styles = StyleSheet.create({ pad: { overflow: 'hidden', cursor: 'pointer' } })
