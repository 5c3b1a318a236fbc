/*
 * Draws a driver as a selectable row with the full name above the email address. The row passes
 * its current text color to the content, so both lines change together with the selection. A
 * separate function derives a list key from the same driver data.
 */
import type { CoDriver } from 'app/models/log/DailyLogParts'
import { getFullName } from 'app/models/profile/User'
import { SelectableRow, type SelectableRowProps } from 'app/ui/components/SelectableRow'
import { CommonStyles, Scaling } from 'app/ui/theme'
import { StyleSheet, Text } from 'react-native'
import { screenStyles } from './styles'

/**
 * Leaves out `children`, because the row fills in its own content.
 */
interface CoDriverRowProps extends Omit<SelectableRowProps, 'children'> {
  coDriver: CoDriver
}

/** Shows a driver in a list for choosing a co-driver. */
export function CoDriverRow({ coDriver, ...row }: CoDriverRowProps) {
  return (
    <SelectableRow {...row}>
      {color => (
        <>
          <Text style={[styles.name, { color }]}>{getFullName(coDriver)}</Text>
          <Text style={[screenStyles.text, { color }]}>{coDriver.email}</Text>
        </>
      )}
    </SelectableRow>
  )
}

/**
 * Prefers the remote id and falls back to the email address only if the id is null or undefined.
 * The template string makes the result a string in either case.
 */
export const getCoDriverKey = ({ remoteId, email }: CoDriver) => remoteId ?? `${email}`

const styles = StyleSheet.create({
  name: { ...CommonStyles.sansSemibold, fontSize: Scaling.fontSizes.largeText },
})
