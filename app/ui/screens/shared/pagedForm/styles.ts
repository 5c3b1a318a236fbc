import { scaleFactor } from 'app/ui/theme'
import { StyleSheet } from 'react-native'

/** Tall enough to hit with cold fingers. */
export const controlHeight = 48 * scaleFactor

export const controlStyles = StyleSheet.create({ control: { minHeight: controlHeight } })
