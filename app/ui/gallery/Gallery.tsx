/*
 * Puts the gallery's sections on one scrolling screen, inside the wrappers for busy state and
 * toasts. The sections take no props: what they dispatch goes to the store, and the toasts come
 * back from there through the selector. A toast that `ModalSection` adds is therefore shown by the
 * wrapper here, and pressing it dispatches its index to clear it.
 */
import { clearToastNotification } from 'app/actions/notifications'
import { BusyController } from 'app/ui/components/BusyController'
import { Screen } from 'app/ui/components/Screen'
import { ScreenContainer } from 'app/ui/components/ScreenContainer'
import { ToastNotifications } from 'app/ui/components/ToastNotifications'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { scaleFactor } from 'app/ui/theme'
import { ButtonSection } from './ButtonSection'
import { ChoiceSection } from './ChoiceSection'
import { DialSection } from './DialSection'
import { FieldSection } from './FieldSection'
import { IconSection } from './IconSection'
import { LogSection } from './LogSection'
import { ModalSection } from './ModalSection'
import { ThemeSection } from './ThemeSection'

/**
 * Created once, outside the component, so `Screen` gets the same object on every render.
 */
const scrollProps = { contentContainerStyle: { padding: 14 * scaleFactor } }

/** Shows every control in its states, for people who review or change the design. */
export function Gallery() {
  const dispatch = useAppDispatch()
  // Pass this list on unsorted and unfiltered, because the index from `onPress` is dispatched as
  // it is.
  const toasts = useAppSelector(state => state.notifications.toastNotifications)
  return (
    <ScreenContainer>
      <BusyController>
        <ToastNotifications
          notifications={toasts}
          onPress={index => dispatch(clearToastNotification(index))}
        >
          <Screen header={{ title: 'GALLERY' }} avoidKeyboard viewProps={scrollProps}>
            <ButtonSection />
            <FieldSection />
            <ChoiceSection />
            <ModalSection />
            <DialSection />
            <LogSection />
            <ThemeSection />
            <IconSection />
          </Screen>
        </ToastNotifications>
      </BusyController>
    </ScreenContainer>
  )
}
