/*
 * Starts the simulation's data loaders and change requests from buttons, and switches the driver's
 * permissions. The logged-in driver in the store decides what is available: without one, the load
 * buttons are disabled and the permission switches are hidden. The request rows check only their
 * own texts, then pass them on in order to requestHeaderEdit or requestEventEdit. Actions started
 * here run through one attempt, so their failures share one prompt.
 */
import { updateProfile } from 'app/actions/profile'
import type { AsyncAction } from 'app/types'
import { Button } from 'app/ui/components/Button'
import { useNotice } from 'app/ui/components/useNotice'
import { Switch } from 'app/ui/forms/Switch'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { plain, scaleFactor } from 'app/ui/theme'
import { useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import {
  loadDummyDVIRs,
  loadDummyLogHistory,
  requestEventEdit,
  requestHeaderEdit,
} from 'simulation/dummyData'
import { DebugScreen } from './DebugScreen'

interface DummyDataProps {
  onBack: () => unknown
  onMockBackend: () => unknown
}

/**
 * Pairs a label with the profile field it switches. The constant assertion keeps the field names
 * as literal types, so driver[name] is checked against the user's type. A plain string would not
 * be accepted as such a key.
 */
const permissions = [
  ['Yard Move', 'allowYardMove'],
  ['APU', 'allowPersonalConveyance'],
  ['HOS Exempt', 'exemptFromHosRules'],
] as const

/** Fills the driver's phone with data that would otherwise take days to build up. */
export function DummyData({ onBack, onMockBackend }: DummyDataProps) {
  const dispatch = useAppDispatch()
  // A stored user who is logged out counts as no driver, so leftover user data does not enable the
  // buttons.
  const driver = useAppSelector(state => (state.user?.isLoggedIn ? state.user : null))
  const { prompt, attempt } = useNotice()
  const run = (action: AsyncAction) => attempt(() => dispatch(action))
  // Holds button props, not a boolean, and is spread into the buttons that need a driver.
  const isLoggedIn = enableIf(driver !== null)

  return (
    <DebugScreen title="Dummy Data" onBack={onBack}>
      <Button text="MOCK BACKEND" onPress={onMockBackend} />
      <Button
        text="LOAD DUMMY HISTORY"
        {...isLoggedIn}
        onPress={() => run(loadDummyLogHistory())}
      />
      <Button text="LOAD DUMMY DVIRS" {...isLoggedIn} onPress={() => run(loadDummyDVIRs())} />
      {driver && (
        <View style={styles.switches}>
          {permissions.map(([label, name]) => (
            <View key={name} style={styles.permission}>
              <Text style={styles.text}>{label}</Text>
              <Switch
                aria-label={label}
                value={Boolean(driver[name])}
                onValueChange={value => run(updateProfile({ [name]: value }))}
              />
            </View>
          ))}
        </View>
      )}
      <RequestRow
        placeholders={['YYYY-MM-DD', 'field', 'value', 'CR id']}
        isComplete={([, field]) => field !== ''}
        onRequest={(date, field, value, id) => run(requestHeaderEdit(date, field, value, id))}
      />
      <RequestRow
        placeholders={['YYYY-MM-DD', 'evt idx', 'status', 'CR id']}
        isComplete={([, index, status]) => index !== '' || status !== ''}
        onRequest={(date, index, status, id) => run(requestEventEdit(date, index, status, id))}
      />
      {prompt}
    </DebugScreen>
  )
}

/**
 * The order is fixed: the date comes first and the remote ID last, and the meaning of the two
 * between depends on the row. Placeholders, typed texts and the arguments of onRequest all follow
 * it.
 */
type Texts = [date: string, string, string, remoteId: string]

interface RequestRowProps {
  placeholders: Texts
  /** Returns true if the two texts between the date and the ID are sufficient. */
  isComplete: (texts: Texts) => boolean
  /**
   * Gets the texts as separate arguments, exactly as typed, so numbers arrive as strings too.
   */
  onRequest: (...texts: Texts) => unknown
}

/** Requests a change of the driver's logs, as a manager would. */
function RequestRow({ placeholders, isComplete, onRequest }: RequestRowProps) {
  // One array holds the row's four fields. A change copies the array and replaces one index:
  // typing 'a' in the second field turns ['', '', '', ''] into ['', 'a', '', ''].
  const [texts, setTexts] = useState<Texts>(['', '', '', ''])
  const [date, , , remoteId] = texts
  // The date's shape and the ID are needed in both rows, and isComplete adds the row's own rule.
  // The header row needs a field name but accepts an empty value, as for clearing one. The event
  // row needs an index or a status, so '2024-03-05', '2', '' and '7' enable the button.
  const canRequest = /^\d{4}-\d\d-\d\d$/.test(date) && remoteId !== '' && isComplete(texts)
  return (
    <View style={styles.request}>
      {placeholders.map((placeholder, index) => (
        <View key={placeholder} style={styles.input}>
          <TextInputWithIcon
            placeholder={placeholder}
            value={texts[index]}
            onChangeText={text =>
              setTexts(texts.map((old, i) => (i === index ? text : old)) as Texts)
            }
            autoCorrect={false}
          />
        </View>
      ))}
      <Button text="REQ" width={50} {...enableIf(canRequest)} onPress={() => onRequest(...texts)} />
    </View>
  )
}

/**
 * Couples the disabled flag with the faded look so that the two can't drift apart. False gives
 * disabled: true and the faded style, while true gives viewStyle: false, which adds no style. It
 * reads styles when called during drawing, after the module has loaded, so styles may be declared
 * below it.
 */
const enableIf = (isEnabled: boolean) => ({
  disabled: !isEnabled,
  viewStyle: !isEnabled && styles.disabled,
})

const styles = StyleSheet.create({
  disabled: { opacity: 0.25 },
  switches: { flexDirection: 'row', gap: 20 * scaleFactor },
  permission: { alignItems: 'center', gap: 4 * scaleFactor },
  text: plain('normalText'),
  request: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignSelf: 'stretch',
    gap: 4 * scaleFactor,
  },
  // Wide enough for a date.
  input: { flexGrow: 1, flexBasis: 110 * scaleFactor },
})
