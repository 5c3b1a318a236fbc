import { assert } from 'app/core/assert'
import { isPng } from 'app/core/isPng'
import { Colors } from 'app/ui/theme'
import { memo, type Ref, useImperativeHandle, useRef, useState } from 'react'
import { type GestureResponderEvent, StyleSheet, View, type ViewStyle } from 'react-native'
import { Path, Rect, Svg } from 'react-native-svg'
import { beginStroke, extendStroke, getPaths, noInk } from './ink'

export interface SignaturePadHandle {
  /** The drawing as the Base64 text of a PNG. */
  toPng(): Promise<string>
}

interface SignaturePadProps {
  /** The height follows from it. */
  width: number
  onStroke: () => void
  ref: Ref<SignaturePadHandle>
}

/** The picture's size in pixels, whatever the size of the pad. */
const picture = { width: 600, height: 240 }

/** Takes a drawing by finger or mouse. A new one begins with another `key`. */
export function SignaturePad({ width, onStroke, ref }: SignaturePadProps) {
  const [ink, setInk] = useState(noInk)
  const drawing = useRef<Svg>(null)
  /** The finger that draws, and where the pad is on the page. */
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
    // A finger that comes later draws on: the first may be the hand that rests on the phone.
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

/** Else a browser scrolls the page or selects text. */
const stillPage = { touchAction: 'none', userSelect: 'none' } as ViewStyle

const styles = StyleSheet.create({ pad: { overflow: 'hidden', cursor: 'pointer' } })
