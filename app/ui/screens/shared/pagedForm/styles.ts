import { scaleFactor } from 'app/ui/theme'
import { StyleSheet } from 'react-native'

/** Tall enough for a cold thumb. */
export const controlHeight = 48 * scaleFactor

export const controlStyles = StyleSheet.create({ control: { minHeight: controlHeight } })
