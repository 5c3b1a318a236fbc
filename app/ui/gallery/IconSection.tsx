/*
 * Lays out the app's icons and images on the gallery page. A few glyphs and the badge are written
 * out by hand, while the named icons and the images are read from their modules' exports, so a new
 * one appears here without a change to this code.
 */
import { FontAwesomeIcon, IonIcon, SimpleLineIcon } from 'app/ui/components/GlyphIcons'
import * as Icons from 'app/ui/components/Icons'
import { Images } from 'app/ui/components/Images'
import { Colors } from 'app/ui/theme'
import type { ComponentType } from 'react'
import { Image, StyleSheet } from 'react-native'
import { Section, Specimens } from './Specimens'

/**
 * Sets the color under both prop names, for icons that take either one. Spreading `false` instead,
 * as happens for names with "Pin" or "ManeuverEnd", adds no props.
 */
const white = { tintColor: Colors.whiteColor, color: Colors.whiteColor }
const glyph = { size: 24, color: Colors.whiteColor }
/**
 * Selects exports by name alone: `NavBarMenuIcon` passes, `IconWithNotificationBadge` doesn't. The
 * cast is unchecked, so an export that ends with "Icon" must be a component that can render
 * without further props.
 */
const namedIcons = Object.entries(Icons).filter(([name]) =>
  /^(?!IconWith|recolor).*(Icon|Emergencycon)$/.test(name),
) as [string, ComponentType<Icons.IconProps>][]

export function IconSection() {
  return (
    <Section title="Icons">
      <Specimens name="FontAwesomeIcon, SimpleLineIcon, IonIcon" row>
        <FontAwesomeIcon {...glyph} name="warning" />
        <FontAwesomeIcon {...glyph} name="coffee" />
        <SimpleLineIcon {...glyph} name="speech" />
        <SimpleLineIcon {...glyph} name="pencil" />
        <IonIcon {...glyph} name="md-checkbox" />
        <IonIcon {...glyph} name="ios-arrow-down" />
      </Specimens>
      <Specimens name="IconWithNotificationBadge" row>
        <Icons.IconWithNotificationBadge
          icon={<Icons.NavBarMenuIcon tintColor={Colors.whiteColor} />}
          showBadge
        />
      </Specimens>
      <Specimens name="Named icons" row>
        {namedIcons.map(([name, Icon]) => (
          // Pins have their own colors.
          <Icon key={name} {...(!/Pin|ManeuverEnd/.test(name) && white)} />
        ))}
      </Specimens>
      <Specimens name="Images" row>
        {Object.entries(Images).map(([key, source]) => (
          <Image key={key} source={source} aria-label={key} style={styles.image} />
        ))}
      </Specimens>
    </Section>
  )
}

const styles = StyleSheet.create({
  image: { width: 48, height: 48, resizeMode: 'contain', backgroundColor: Colors.mediumGrayColor },
})
