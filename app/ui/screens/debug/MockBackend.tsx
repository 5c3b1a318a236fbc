/*
 * Shows the mock back end's accounts, requests, invitations and trips, and changes them as a
 * carrier would. The lists live in the store's debug slice and are copies that must be fetched:
 * they are loaded when the screen opens, and change fetches the invitations and trips again after
 * each action. Buttons go through attempt to report failures, while the invitation form submits
 * through the forms module and draws its own FormErrors. The network switch dispatches directly
 * and needs no refresh, as its value is read from the store.
 */
import { Field, Form, resetForm, submitForm } from 'app/core/forms'
import type { AsyncAction } from 'app/types'
import { Button } from 'app/ui/components/Button'
import { useNotice } from 'app/ui/components/useNotice'
import { FormErrors } from 'app/ui/forms/FormErrors'
import type { FieldHandle } from 'app/ui/forms/fields'
import { TextInputWithIcon } from 'app/ui/forms/TextInputWithIcon'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { type ReactNode, useEffect, useRef } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import {
  addMockCarrierInvitation,
  addMockTrip,
  cancelMockTrip,
  changeMockTrip,
  refreshMockAccounts,
  refreshMockInvitations,
  refreshMockTrips,
  removeMockCarrierInvitation,
  respondToMockDriverRequest,
  setMockBackendNetworkEnabled,
} from 'simulation/backend/actions'
import { DebugScreen } from './DebugScreen'

/**
 * The Form, submitForm and resetForm find each other by this name, so all three must use the same
 * one.
 */
const FORM = 'addMockInvitation'

/** Lets a developer act as the carrier. */
export function MockBackend({ onBack }: { onBack: () => unknown }) {
  const dispatch = useAppDispatch()
  // mockAccounts can be missing until its first load, hence the optional call when it is drawn.
  // The other lists are mapped directly and must be arrays from the start.
  const { mockNetworkEnabled, mockAccounts, mockInvitations, mockTrips } = useAppSelector(
    state => state.debug,
  )
  // Lets the email field's "next" key move the focus to the Carrier ID field. Inside the form's
  // onSubmit the same name means the typed text instead, which Number turns from '12' into 12.
  const carrierId = useRef<FieldHandle>(null)
  const { prompt, attempt } = useNotice()

  // Loads the three lists when the screen opens. They don't depend on each other, so they are
  // started together and not awaited.
  useEffect(() => {
    void dispatch(refreshMockAccounts())
    void dispatch(refreshMockInvitations())
    void dispatch(refreshMockTrips())
  }, [dispatch])

  // Runs an action, then reloads what it may have altered. The order matters: a refresh begun
  // before the action has finished could fetch the old lists. If the action rejects, the refreshes
  // are skipped and the error goes on to the caller, which is attempt or the form. Accounts are
  // not reloaded here.
  const change = async (action: AsyncAction) => {
    await dispatch(action)
    await dispatch(refreshMockInvitations())
    await dispatch(refreshMockTrips())
  }

  const submit = async () => {
    // Clears the form only if submitForm gives a truthy result, so that a failed entry stays in
    // the fields to be corrected.
    if (await dispatch(submitForm(FORM))) dispatch(resetForm(FORM))
  }

  return (
    <DebugScreen title="Mock Backend" onBack={onBack}>
      <Button
        text={`mock network enabled: ${mockNetworkEnabled}`}
        onPress={() => dispatch(setMockBackendNetworkEnabled(!mockNetworkEnabled))}
      />
      <Section title="Accounts:">
        {mockAccounts?.map(({ id, email, first_name, last_name }) => (
          <Text key={id} style={styles.text}>
            {`email: ${email} name: "${first_name} ${last_name}"`}
          </Text>
        ))}
      </Section>
      <Section title="Driver requests:">
        {mockInvitations.driverInitiated.map(request => {
          // A request is identified by its carrier and driver together. The row's key joins both,
          // because one driver may have requests with several carriers and one carrier may have
          // several drivers.
          const { carrier_id, driver_email } = request
          // Serves both buttons, which differ only in the status they send. The row's new status
          // appears through the refresh in change, not through a local update.
          const respond = (status: 'ACCEPTED' | 'REJECTED') =>
            attempt(() => change(respondToMockDriverRequest(carrier_id, driver_email, status)))
          return (
            <RequestRow key={`${carrier_id} ${driver_email}`} request={request}>
              <Button text="Acc" width={45} height={40} onPress={() => respond('ACCEPTED')} />
              <Button text="Rej" width={45} height={40} onPress={() => respond('REJECTED')} />
            </RequestRow>
          )
        })}
      </Section>
      <Section title="Carrier invitations:">
        {mockInvitations.carrierInitiated.map(request => {
          // The same pair names the invitation to remove, so the button passes no separate ID.
          const { carrier_id, driver_email } = request
          return (
            <RequestRow key={`${carrier_id} ${driver_email}`} request={request}>
              <Button
                text="X"
                aria-label="Delete"
                width={24}
                height={24}
                viewStyle={styles.narrow}
                onPress={() =>
                  attempt(() => change(removeMockCarrierInvitation(carrier_id, driver_email)))
                }
              />
            </RequestRow>
          )
        })}
      </Section>
      <Section title="add carrier invitation:">
        <Form
          name={FORM}
          onSubmit={({ carrierId, driverEmail }: { carrierId?: string; driverEmail?: string }) =>
            change(addMockCarrierInvitation({ carrierId: Number(carrierId), driverEmail }))
          }
        >
          <View style={styles.row}>
            <View style={styles.email}>
              <Field
                name="driverEmail"
                component={TextInputWithIcon}
                placeholder="Driver Email"
                keyboardType="email-address"
                returnKeyType="next"
                onSubmitEditing={() => carrierId.current?.focus()}
              />
            </View>
            <View style={styles.carrier}>
              <Field
                ref={carrierId}
                name="carrierId"
                component={TextInputWithIcon}
                placeholder="Carrier ID"
                returnKeyType="next"
                onSubmitEditing={submit}
              />
            </View>
            <Button text="Add" width={50} height={30} onPress={submit} />
          </View>
          <FormErrors />
        </Form>
      </Section>
      <Section title="Trips:">
        {mockTrips.map(({ id, status, driver_emails }) => (
          <View key={id} style={styles.row}>
            <Text style={[styles.text, styles.request]}>
              {`trip: ${id}, driver: ${driver_emails.join(' and ')}, status: ${status}`}
            </Text>
            <Button
              text="Chg"
              aria-label="Change"
              width={45}
              height={40}
              onPress={() => attempt(() => change(changeMockTrip(id)))}
            />
            <Button
              text="X"
              aria-label="Cancel"
              width={45}
              height={40}
              onPress={() => attempt(() => change(cancelMockTrip(id)))}
            />
          </View>
        ))}
        <Button
          text="Add"
          width={50}
          height={30}
          onPress={() => attempt(() => change(addMockTrip()))}
        />
      </Section>
      {prompt}
    </DebugScreen>
  )
}

/**
 * Draws its heading even when the children are an empty list, so a section without entries is
 * still recognisable.
 */
const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <View style={styles.section}>
    <Text role="heading" style={styles.title}>
      {title}
    </Text>
    {children}
  </View>
)

/**
 * Names just the fields that the row prints, which lets driver requests and carrier invitations
 * share it.
 */
interface RequestRowProps {
  request: { carrier_id: string; driver_email: string; status: string }
  children: ReactNode
}

/**
 * The text takes the free width of the row, and the buttons passed as children keep their own size
 * at its end.
 */
const RequestRow = ({ request, children }: RequestRowProps) => (
  <View style={styles.row}>
    <Text style={[styles.text, styles.request]}>
      {`driver: ${request.driver_email}, carrier_id: ${request.carrier_id}, status: ${request.status}`}
    </Text>
    {children}
  </View>
)

/**
 * Spread after the font styles in title and text, so this colour and size win over any that the
 * font styles set.
 */
const text = { color: Colors.whiteColor, fontSize: Scaling.fontSizes.normalText }

const styles = StyleSheet.create({
  section: { alignSelf: 'stretch', gap: 6 * scaleFactor },
  title: { ...CommonStyles.sansBold, ...text },
  text: { ...CommonStyles.openSansFont, ...text },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 * scaleFactor },
  request: { flex: 1 },
  narrow: { paddingHorizontal: 0 },
  email: { flex: 3 },
  carrier: { flex: 2 },
})
