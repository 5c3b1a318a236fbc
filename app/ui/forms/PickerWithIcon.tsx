/*
 * Draws a field with the label of the current option, and a dialog with the list of options. The
 * current value comes from `selectedValue` or the form field; the only state kept here is whether
 * the dialog is open. A press on an option goes through `choose`, which closes the dialog and
 * reports to the form field and then to the caller. The new label appears once one of them passes
 * the new value back.
 */
import { getLogger } from 'app/core/logging'
import { type IconElement, recolorIcon } from 'app/ui/components/Icons'
import { ModalProxy } from 'app/ui/components/Modal'
import { FieldTitle } from 'app/ui/components/TitledBlock'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { use, useState } from 'react'
import {
  FlatList,
  Keyboard,
  type StyleProp,
  StyleSheet,
  Text,
  View,
  type ViewStyle,
} from 'react-native'
import { type FieldControlProps, getMarkColor, useFocusHandle } from './fields'

/**
 * Values have to be unique within a list, since they serve as keys and the first match supplies
 * the label.
 */
export interface PickerOption {
  label: string
  /** The empty text clears the field. */
  value: string
}

export interface PickerWithIconProps extends FieldControlProps {
  icon: IconElement
  iconColor?: string
  itemValues: readonly PickerOption[]
  /** Overrides the field's value, unless it is empty. */
  selectedValue?: string
  /**
   * Called after the form field has received the same value.
   */
  onValueChange?: (value: string) => void
  /**
   * A form that is being submitted blocks presses as well, but leaves the background as it is.
   */
  enabled?: boolean
  /** Removes the background while the picker is disabled. */
  changeStyleIfDisabled?: boolean
  viewStyle?: StyleProp<ViewStyle>
}

const logger = getLogger('app.ui.components.PickerWithIcon')
/**
 * Shared by the row style and `getItemLayout`. If the two differed, the list would open at the
 * wrong place.
 */
const rowHeight = 48 * scaleFactor

/** Shows the label of the chosen option. A press opens the list of all options. */
export function PickerWithIcon(props: PickerWithIconProps) {
  const { field, icon, itemValues, selectedValue, onValueChange } = props
  const { iconColor = Colors.offWhiteColor, enabled = true, changeStyleIfDisabled = true } = props
  const title = use(FieldTitle)
  const [isOpen, setOpen] = useState(false)
  useFocusHandle(props.ref, 'PickerWithIcon', 'focusing picker')

  const markColor = getMarkColor(props)
  // `||` lets an empty `selectedValue` give way to the field's value. A missing field or a null
  // value ends as an empty text.
  const value = selectedValue || String(field?.value ?? '')
  // A value without an option is shown as it is. An option with the empty text as its value can
  // supply a prompt, which appears in the placeholder's colour.
  const label = itemValues.find(option => option.value === value)?.label ?? value

  // Also runs when the driver presses the option that is already selected, so receivers can get an
  // unchanged value.
  const choose = (newValue: string) => {
    setOpen(false)
    logger.trace(`picker value changed to=${newValue}`)
    field?.onChange(newValue)
    onValueChange?.(newValue)
  }

  return (
    <>
      <TouchableOpacity
        aria-label={title && `${title}, ${label}`}
        aria-expanded={isOpen}
        disabled={!enabled || field?.submitting}
        style={styles.touchArea}
        onPress={() => {
          // Closes the keyboard that another field may have left open, before the list needs the
          // space.
          Keyboard.dismiss()
          setOpen(true)
        }}
      >
        <View
          style={[
            CommonStyles.textInputViewStyle,
            markColor && { borderColor: markColor },
            props.viewStyle,
            !enabled && changeStyleIfDisabled && CommonStyles.transparentBG,
          ]}
        >
          <Text
            style={[
              CommonStyles.textInputTextStyle,
              value === '' && { color: markColor ?? Colors.textInputColors.placeholderText },
            ]}
          >
            {label}
          </Text>
          <View style={CommonStyles.iconContainer}>{recolorIcon(icon, iconColor)}</View>
        </View>
      </TouchableOpacity>
      <ModalProxy
        visible={isOpen}
        onRequestClose={() => setOpen(false)}
        maxWidth={360 * scaleFactor}
        contentStyle={styles.list}
        aria-label={title || label}
      >
        <OptionList options={itemValues} value={value} onChoose={choose} />
      </ModalProxy>
    </>
  )
}

interface OptionListProps {
  options: readonly PickerOption[]
  value: string
  onChoose: (value: string) => void
}

function OptionList({ options, value, onChoose }: OptionListProps) {
  // -1 if the value has no option; then no row is checked, and the list starts at the top.
  const selected = options.findIndex(option => option.value === value)
  // The list opens two rows above the selected one, so that some context is visible: index 7
  // starts at row 5, while index 1 is held at 0. `getItemLayout` lets FlatList jump there without
  // measuring the rows before it, for example to an offset of 5 times `rowHeight`.
  return (
    <FlatList
      role="radiogroup"
      data={options}
      keyExtractor={option => option.value}
      getItemLayout={(_, index) => ({ length: rowHeight, offset: rowHeight * index, index })}
      initialScrollIndex={Math.max(0, selected - 2)}
      style={styles.options}
      renderItem={({ item, index }) => (
        <TouchableOpacity
          role="radio"
          aria-checked={index === selected}
          onPress={() => onChoose(item.value)}
          style={styles.row}
        >
          <Text
            numberOfLines={1}
            style={[
              index === selected ? CommonStyles.sansBold : CommonStyles.openSansFont,
              styles.label,
            ]}
          >
            {item.label}
          </Text>
        </TouchableOpacity>
      )}
    />
  )
}

/**
 * React Native counts borders as part of `height`, so the hairline doesn't make a row taller than
 * `rowHeight`. Without `flexGrow: 0` a short list would stretch beyond its rows.
 */
const styles = StyleSheet.create({
  touchArea: { alignSelf: 'stretch' },
  list: {
    paddingTop: 0,
    paddingBottom: 0,
    borderWidth: 1,
    borderColor: Colors.whiteColor,
    overflow: 'hidden',
  },
  options: { alignSelf: 'stretch', flexGrow: 0 },
  row: {
    height: rowHeight,
    justifyContent: 'center',
    paddingHorizontal: 10 * scaleFactor,
    backgroundColor: Colors.darkGrayColor,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: Colors.whiteColor,
  },
  label: {
    textAlign: 'center',
    color: Colors.whiteColor,
    fontSize: Scaling.fontSizes.normalText,
  },
})
