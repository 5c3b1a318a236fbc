/*
 * Lets the driver write a message and send it with a button or, in browsers, the Enter key. Each
 * change updates the local text and is reported to the parent. Sending empties the field at once,
 * without waiting for the result, and a failed send merges the text back in. An invisible copy of
 * the text sets the height of the field that lies over it.
 */
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { useMainViewDimensions } from 'app/ui/hooks/dimensions'
import { Colors, CommonStyles, plain, scaleFactor } from 'app/ui/theme'
import { useRef, useState } from 'react'
import { Platform, StyleSheet, Text, TextInput, View } from 'react-native'

interface ChatInputToolbarProps {
  disabled?: boolean
  onChangeText: (text: string) => void
  /** If this fails, the text returns to the field. */
  onSend: (text: string) => Promise<unknown>
}

/**
 * Shows the field for writing a message. It holds the text itself, so that a key press re-renders
 * nothing else.
 */
export function ChatInputToolbar({
  disabled = false,
  onChangeText,
  onSend,
}: ChatInputToolbarProps) {
  const { height } = useMainViewDimensions()
  const input = useRef<TextInput>(null)
  const [text, setText] = useState('')
  // Only decides whether there is something to send, and is what gets sent. The field keeps the
  // text as typed, so spaces alone show no button.
  const trimmed = text.trim()

  const change = (changed: string) => {
    setText(changed)
    onChangeText(changed)
  }
  const send = async () => {
    // The Enter key gets here even without a button to press, so empty text and the disabled state
    // have to be checked again.
    if (!trimmed || disabled) return
    // Goes through change, so the parent also hears that the field is now empty.
    change('')
    // The button disappears with the text, so the focus goes to the field for the next message.
    input.current?.focus()
    // Here `text` is still the value from when sending began, while `newer` is what the field
    // holds at the time of the failure. "At the gate" followed by "Empty" becomes two lines in
    // that order. If nothing was written since, no line break is added.
    await onSend(trimmed).catch(() => setText(newer => (newer ? `${text}\n${newer}` : text)))
  }

  // The copy and the field share styles.text, so that their lines wrap alike. The zero-width space
  // gives the copy a line even when the text is empty or ends with a line break. Growth stops at a
  // quarter of the view's height, such as 200 for a height of 800, but never below one line.
  return (
    <View style={[styles.bar, disabled && CommonStyles.transparentBG]}>
      <View style={styles.composer}>
        {/* This copy of the text makes the field grow. */}
        <View aria-hidden style={[styles.measure, { maxHeight: Math.max(height / 4, lineHeight) }]}>
          <Text style={styles.text}>{`${text}\u200b`}</Text>
        </View>
        <TextInput
          ref={input}
          multiline
          aria-label="Write a message"
          placeholder="Write a message"
          placeholderTextColor={Colors.textInputColors.placeholderText}
          editable={!disabled}
          aria-disabled={disabled}
          value={text}
          onChangeText={change}
          style={[styles.text, styles.field, disabled && styles.locked]}
          {...(Platform.OS === 'web' && sendByEnter(send))}
        />
      </View>
      {trimmed ? (
        <TouchableOpacity
          aria-label="Send"
          disabled={disabled}
          onPress={send}
          style={styles.button}
        >
          <FontAwesomeIcon
            name="paper-plane"
            size={20 * scaleFactor}
            color={disabled ? Colors.mediumGrayColor : Colors.goldColor}
          />
        </TouchableOpacity>
      ) : (
        <View style={styles.button} />
      )}
    </View>
  )
}

/**
 * Sends the message with the Enter key. This is for browsers only, since phone keyboards need that
 * key for new lines.
 */
const sendByEnter = (send: () => unknown) => ({
  onKeyPress(event: { preventDefault(): void; nativeEvent: object }) {
    const { key, shiftKey, isComposing } = event.nativeEvent as KeyboardEvent
    // Shift+Enter keeps its usual line break. While an input method is composing, Enter confirms
    // the characters and must not send them.
    if (key !== 'Enter' || shiftKey || isComposing) return
    // Without this, the browser would also add a line break to the field.
    event.preventDefault()
    send()
  },
})

const lineHeight = 24 * scaleFactor
const padding = 6 * scaleFactor
const margin = 4 * scaleFactor

/**
 * The button is as tall as a one-line composer: 24 + 2 * (6 + 4) = 44, times the scale. As the bar
 * aligns its items at the bottom, the button stays beside the last line when the field grows. An
 * empty view of the same size takes its place when there is no text, so the field's width doesn't
 * jump.
 */
const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: 10 * scaleFactor,
    paddingLeft: 6 * scaleFactor,
    paddingRight: 14 * scaleFactor,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: Colors.offWhiteSemiTransColor,
    backgroundColor: Colors.textInputColors.background,
  },
  composer: { flex: 1, marginVertical: margin },
  text: {
    ...plain(16 * scaleFactor),
    lineHeight,
    paddingVertical: padding,
    paddingHorizontal: 8 * scaleFactor,
  },
  measure: { opacity: 0, overflow: 'hidden' },
  field: { ...StyleSheet.absoluteFill, textAlignVertical: 'top' },
  locked: { color: Colors.offWhiteColor, opacity: 0.5, pointerEvents: 'none' },
  button: {
    width: 24 * scaleFactor,
    height: lineHeight + 2 * (padding + margin),
    alignItems: 'center',
    justifyContent: 'center',
  },
})
