import { type Ref, useEffect, useImperativeHandle, useRef } from 'react'
import {
  Keyboard,
  KeyboardAvoidingView,
  ScrollView,
  type ScrollViewProps,
  TextInput,
} from 'react-native'

export interface KeyboardAwareScrollProps extends ScrollViewProps {
  /** Lets the content fill at least the visible height. */
  flex?: boolean
  /** Room kept between the focused input and the keyboard. */
  extraScrollHeight?: number
  /** For `scrollTo` and `scrollToEnd`. */
  ref?: Ref<ScrollView>
}

/** A scroll view that keeps the focused text input above the keyboard. */
export function KeyboardAwareScroll({
  flex = true,
  extraScrollHeight = 12,
  contentContainerStyle,
  ref,
  ...props
}: KeyboardAwareScrollProps) {
  const scroll = useRef<ScrollView>(null)
  useImperativeHandle(ref, () => scroll.current!, [])

  useEffect(() => {
    const shown = Keyboard.addListener('keyboardDidShow', () => {
      const input = TextInput.State.currentlyFocusedInput()
      if (!input) return
      scroll.current?.scrollResponderScrollNativeHandleToKeyboard(input, extraScrollHeight, true)
    })
    return () => shown.remove()
  }, [extraScrollHeight])

  return (
    <KeyboardAvoidingView behavior="padding" style={{ flex: 1 }}>
      <ScrollView
        keyboardDismissMode="interactive"
        keyboardShouldPersistTaps="handled"
        {...props}
        ref={scroll}
        contentContainerStyle={[flex && { flexGrow: 1 }, contentContainerStyle]}
      />
    </KeyboardAvoidingView>
  )
}
