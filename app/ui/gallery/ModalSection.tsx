/*
 * Opens the app's modals, action sheet, busy overlay and toasts at the press of a button. The
 * modals are always rendered, and a list of names in local state decides which of them are
 * visible. The busy overlay and the toasts go through the store instead, and are drawn by whatever
 * surrounds this section.
 */
import { withBusyFlag } from 'app/actions/busy'
import { addToastNotificationOfType, clearAllToastNotifications } from 'app/actions/notifications'
import { sleep } from 'app/core/async/sleep'
import { NotificationTypes } from 'app/models/notifications'
import { useActionSheet } from 'app/ui/components/ActionSheet'
import { Button } from 'app/ui/components/Button'
import { ErrorModal } from 'app/ui/components/ErrorModal'
import { ModalProxy } from 'app/ui/components/Modal'
import { WarningModal } from 'app/ui/components/WarningModal'
import { useAppDispatch } from 'app/ui/hooks/store'
import { Colors, CommonStyles } from 'app/ui/theme'
import { useState } from 'react'
import { Text } from 'react-native'
import { Section, Specimens } from './Specimens'

/**
 * Keys for the list of visible modals. The type makes a misspelled name in `setShown` or `hide` a
 * compile error, but `includes` checks it as well, since the list has this type.
 */
type Name = 'error' | 'warning' | 'slide' | 'full screen'

/**
 * Five lines in total, one about driving times and four about the logs of March 1 to 4, so that
 * the modal is seen with a list and not just a single issue.
 */
const issues = [
  '2 unassigned driving times',
  ...[1, 2, 3, 4].map(day => `The log of March ${day} is not signed`),
]

/**
 * Both indexes count from zero in `options`: 2 is "Cancel" and 3 is "Remove Photo". Reordering the
 * options means changing them, too.
 */
const sheet = {
  title: 'SELECT PHOTO',
  options: ['Take Photo', 'Photo Library', 'Cancel', 'Remove Photo'],
  cancelButtonIndex: 2,
  destructiveButtonIndex: 3,
}

export function ModalSection() {
  const dispatch = useAppDispatch()
  const showActionSheet = useActionSheet()
  // A list rather than one name, because "ERROR, THEN WARNING" asks for two modals at once. The
  // buttons replace the whole list, so names left from an earlier press don't pile up.
  const [shown, setShown] = useState<Name[]>([])
  // Returns a handler that removes one name from the current list. After `['error', 'warning']`,
  // closing the error leaves `['warning']`, so the warning stays requested. The updater function
  // matters here: it works on the latest list, not on the one from the render that created the
  // handler.
  const hide = (name: Name) => () => setShown(names => names.filter(other => other !== name))
  // Passed as a function, so the wait doesn't begin before it is called. The 1500 ms are repeated
  // in the button's text.
  const work = () => sleep(1500)

  return (
    <Section title="Modals and notices">
      <Specimens name="ErrorModal, WarningModal, ModalProxy">
        <Button text="ERROR" onPress={() => setShown(['error'])} />
        <Button text="WARNING" onPress={() => setShown(['warning'])} />
        <Button text="ERROR, THEN WARNING" onPress={() => setShown(['error', 'warning'])} />
        <Button text="SLIDE" onPress={() => setShown(['slide'])} />
        <Button text="FULL SCREEN" onPress={() => setShown(['full screen'])} />
      </Specimens>
      <Specimens name="ActionSheet">
        <Button text="ACTION SHEET" onPress={() => showActionSheet(sheet)} />
      </Specimens>
      <Specimens name="Busy overlay, ToastNotifications">
        <Button
          text="BUSY FOR 1.5 s"
          onPress={() => dispatch(withBusyFlag('SYNCING DRIVER PROFILE', work))}
        />
        <Button
          text="ADD TOAST"
          onPress={() => dispatch(addToastNotificationOfType(NotificationTypes.NewChangeRequests))}
        />
        <Button text="CLEAR TOASTS" onPress={() => dispatch(clearAllToastNotifications())} />
      </Specimens>

      <ErrorModal
        visible={shown.includes('error')}
        errorText="Server connection failed. Please try again."
        onButtonPress={hide('error')}
      />
      <WarningModal
        visible={shown.includes('warning')}
        titleText="Please solve these issues before you log out."
        issues={issues}
        onContinue={hide('warning')}
        onCancel={hide('warning')}
      />
      <ModalProxy
        visible={shown.includes('slide')}
        animation="slide"
        onRequestClose={hide('slide')}
        aria-label="Slide"
      >
        <Text style={[CommonStyles.openSansFont, { color: Colors.whiteColor }]}>
          Tap outside to close.
        </Text>
      </ModalProxy>
      <ModalProxy
        visible={shown.includes('full screen')}
        rank="screen"
        animation="slideVertical"
        fullScreen
        aria-label="Full screen"
      >
        <Button text="CLOSE" onPress={hide('full screen')} />
      </ModalProxy>
    </Section>
  )
}
