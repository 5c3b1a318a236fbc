/*
 * Lets a component ask a question and await the answer as a promise. `useActionSheet` hands out
 * the provider's `show`, which adds an entry to the `sheets` state; a `SheetView` draws it, and
 * its `answer` removes the entry and resolves the promise. Closing counts as cancelling, so the
 * caller gets an index in that case too.
 */
import { bold, Colors, scaleFactor } from 'app/ui/theme'
import { createContext, type ReactNode, use, useCallback, useRef, useState } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { ModalProxy } from './Modal'
import { TouchableOpacity } from './Touchables'

export interface ActionSheet {
  title?: string
  options: readonly string[]
  /** Shown last. Also the result if the driver closes the sheet without choosing. */
  cancelButtonIndex: number
  /** An option that can't be undone. */
  destructiveButtonIndex?: number
}

/** Resolves with the index of the chosen option. */
type ShowActionSheet = (sheet: ActionSheet) => Promise<number>

/**
 * A request together with what is needed to find it in the list and to finish it.
 */
interface OpenSheet extends ActionSheet {
  id: number
  answer: (index: number) => void
}

/**
 * The null default lets the hook notice that there is no provider above it.
 */
const ActionSheetContext = createContext<ShowActionSheet | null>(null)

export function useActionSheet(): ShowActionSheet {
  const show = use(ActionSheetContext)
  if (!show) throw new Error('useActionSheet is called outside an ActionSheetProvider')
  return show
}

/**
 * Shows the action sheets that the screens inside it request, one after another like all prompts.
 */
export function ActionSheetProvider({ children }: { children?: ReactNode }) {
  const [sheets, setSheets] = useState<readonly OpenSheet[]>([])
  // A ref changes at once and without a render, so two requests in the same event get different
  // ids.
  const lastId = useRef(0)

  // Uses only the ref and updater functions, so it needs no dependencies and stays the same
  // function. Components that read the context therefore don't render again when a sheet opens or
  // closes.
  const show = useCallback(
    (sheet: ActionSheet) =>
      new Promise<number>(resolve => {
        const id = ++lastId.current
        // Can be called twice without harm: the second time, no entry has this id, and a promise
        // settles only once.
        const answer = (index: number) => {
          setSheets(open => open.filter(other => other.id !== id))
          resolve(index)
        }
        setSheets(open => [...open, { ...sheet, id, answer }])
      }),
    [],
  )
  return (
    <ActionSheetContext value={show}>
      {children}
      {sheets.map(sheet => (
        <SheetView key={sheet.id} {...sheet} />
      ))}
    </ActionSheetContext>
  )
}

function SheetView({
  title,
  options,
  cancelButtonIndex,
  destructiveButtonIndex,
  answer,
}: OpenSheet) {
  const insets = use(SafeAreaInsetsContext)
  // `index` is the position in `options`, not on the screen, so the answer doesn't depend on the
  // order of drawing.
  const drawOption = (index: number) => (
    <TouchableOpacity key={index} style={styles.option} onPress={() => answer(index)}>
      <Text
        style={[
          styles.text,
          index === cancelButtonIndex && styles.cancel,
          index === destructiveButtonIndex && styles.destructive,
        ]}
      >
        {options[index]}
      </Text>
    </TouchableOpacity>
  )
  // Cancel is taken out to be drawn last, below the scrolling part. With four options and cancel
  // at 2, this is [0, 1, 3], and pressing the third row answers 3.
  const others = options.map((_, index) => index).filter(index => index !== cancelButtonIndex)
  return (
    <ModalProxy
      visible
      animation="slideVertical"
      onRequestClose={() => answer(cancelButtonIndex)}
      maxWidth={400 * scaleFactor}
      style={styles.area}
      contentStyle={[styles.sheet, { marginBottom: insets?.bottom }]}
      aria-label={title}
    >
      {title && <Text style={styles.title}>{title}</Text>}
      <ScrollView style={styles.options}>{others.map(drawOption)}</ScrollView>
      <View style={styles.gap} />
      {drawOption(cancelButtonIndex)}
    </ModalProxy>
  )
}

/**
 * `flexGrow: 0` keeps the list as tall as its options, since a `ScrollView` otherwise grows to
 * fill the space. `cancel` and `destructive` only set a color, and have to come after `text` in
 * the style array to replace its gold.
 */
const styles = StyleSheet.create({
  area: { justifyContent: 'flex-end' },
  sheet: {
    paddingTop: 0,
    paddingBottom: 0,
    overflow: 'hidden',
  },
  title: {
    ...bold('smallText', Colors.lightGrayTextColor),
    textAlign: 'center',
    paddingVertical: 14 * scaleFactor,
  },
  options: { alignSelf: 'stretch', flexGrow: 0 },
  option: {
    alignSelf: 'stretch',
    minHeight: 50 * scaleFactor,
    justifyContent: 'center',
    borderTopWidth: scaleFactor,
    borderTopColor: Colors.dividerColor,
  },
  text: { ...bold('normalText', Colors.goldColor), textAlign: 'center' },
  gap: { alignSelf: 'stretch', height: 6 * scaleFactor, backgroundColor: Colors.dividerColor },
  cancel: { color: Colors.whiteColor },
  destructive: { color: Colors.errorTextColor },
})
