import type { DailyLog } from 'app/models/ModelRegistry'
import { backButton, doneButton } from 'app/ui/components/headerButtons'
import { useSubmit } from 'app/ui/forms/useSubmit'
import { FormScreen } from 'app/ui/screens/shared/FormScreen'
import { screenStyles } from 'app/ui/screens/shared/styles'
import type { ReactNode } from 'react'
import { Text } from 'react-native'
import { TRIP_FORM, TripInformation, type TripInformationProps } from './TripInformation'

interface TripHeaderScreenProps extends Omit<TripInformationProps, 'log'> {
  title: string
  /** Missing after logging out, which removes the log before it closes the screen. */
  log: DailyLog | null | undefined
  onBack: () => unknown
  /** Shown above the form. */
  children?: ReactNode
}

/** Provides the frame for filling in the header of a log. */
export function TripHeaderScreen({ title, log, onBack, children, ...form }: TripHeaderScreenProps) {
  const submit = useSubmit(TRIP_FORM)
  const { editable = true } = form
  return (
    <FormScreen
      header={{
        left: backButton(onBack),
        title,
        right: editable ? doneButton('CONFIRM', submit) : undefined,
      }}
    >
      <Text style={screenStyles.text}>
        Please check all of your information - this will be added to the header information on your
        DOT report for this 24 hour period.
      </Text>
      {children}
      {log && <TripInformation {...form} log={log} />}
    </FormScreen>
  )
}
