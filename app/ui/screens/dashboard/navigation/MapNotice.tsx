/*
 * Draws a dismissible notice with an icon, a title and a text. It keeps no state: the caller
 * decides whether it is rendered, and has to remove it when onDismiss is called. Its content is
 * announced politely by screen readers.
 */
import { FontAwesomeIcon } from 'app/ui/components/GlyphIcons'
import { TextButton } from 'app/ui/components/TextButton'
import { useDimensions } from 'app/ui/hooks/dimensions'
import { bold, Colors, CommonStyles, plain, scaleFactor } from 'app/ui/theme'
import type { ComponentProps } from 'react'
import { StyleSheet, Text, View } from 'react-native'

/**
 * The icon's name and color take their types from FontAwesomeIcon, so a name that the component
 * doesn't accept fails to compile.
 */
interface MapNoticeProps extends Pick<ComponentProps<typeof FontAwesomeIcon>, 'color'> {
  icon: ComponentProps<typeof FontAwesomeIcon>['name']
  title: string
  text: string
  onDismiss: () => unknown
}

/** Shows a notice on top of the map. */
export function MapNotice({ icon, color, title, text, onDismiss }: MapNoticeProps) {
  const { isSmallScreen } = useDimensions()
  // On a small screen the parts are stacked. The texts take the remaining width just in the row,
  // because in a column flex would act on their height instead.
  return (
    <View aria-live="polite" style={[styles.card, isSmallScreen && styles.narrow]}>
      <FontAwesomeIcon name={icon} size={28 * scaleFactor} color={color} />
      <View style={!isSmallScreen && styles.texts}>
        <Text style={styles.title}>{title}</Text>
        <Text style={styles.text}>{text}</Text>
      </View>
      <View>
        <TextButton
          text="DISMISS"
          textStyle={[CommonStyles.sansExtrabold, CommonStyles.errorModalClickableText]}
          paddingVertical={12 * scaleFactor}
          onPress={onDismiss}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8 * scaleFactor,
    padding: 10 * scaleFactor,
    borderRadius: 8 * scaleFactor,
    backgroundColor: Colors.mapPanelColor,
  },
  narrow: { flexDirection: 'column' },
  texts: { flex: 1 },
  title: bold('smallText'),
  text: plain('smallText'),
})
