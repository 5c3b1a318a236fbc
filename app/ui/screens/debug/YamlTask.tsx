/*
 * Takes YAML text from a field, has loadYamlTask turn it into a form in the store, and then asks
 * the parent to open it. The type that comes back decides what the parent is told, and a load
 * without a type opens nothing.
 */
import { Button } from 'app/ui/components/Button'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import { MultilineTextInput } from 'app/ui/forms/MultilineTextInput'
import { useAppDispatch } from 'app/ui/hooks/store'
import { scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'
import { loadYamlTask } from 'simulation/testForms'

/** Lets a developer try out a carrier's form before it is used in a trip. */
export function YamlTask({ onForm }: { onForm: (forTripWorkflow: boolean) => unknown }) {
  const dispatch = useAppDispatch()
  const [text, setText] = useState('')
  const load = async () => {
    // With an empty field nothing is dispatched, and the keyboard stays as it is.
    if (!text) return
    Keyboard.dismiss()
    const type = await dispatch(loadYamlTask(text))
    // Text that can't be loaded yields no type; the reason goes to the log, and the text stays in
    // the field to be corrected. 'form' passes true, and 'document' passes false.
    if (type) onForm(type === 'form')
  }
  return (
    <>
      <TitledBlock title="Enter a yaml file">
        <MultilineTextInput
          height={240 * scaleFactor}
          value={text}
          onChangeText={setText}
          autoCorrect={false}
          // The return key starts a new line in this field.
          blurOnSubmit={false}
        />
      </TitledBlock>
      <View style={styles.spread}>
        <Button text="CLEAR TEXT" width={150} onPress={() => setText('')} />
        <Button text="LOAD YAML FORM" width={150} onPress={load} />
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  spread: { flexDirection: 'row', justifyContent: 'space-evenly', alignSelf: 'stretch' },
})
