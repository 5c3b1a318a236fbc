/*
 * Lays out pressable rows with an icon on the left and a chevron on the right, plus the text lines
 * that can fill them. SummaryRow wraps its Button in a titled block and puts its children in the
 * middle, where Headline and Detail fit, while SettingRow hands Button a plain text. Both rows
 * share one chevron element and the same row style, and neither keeps state: a press goes straight
 * to the onPress that the parent supplies.
 */
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon, type FontAwesomeName } from 'app/ui/components/GlyphIcons'
import { ChevronRightIcon } from 'app/ui/components/Icons'
import { Images } from 'app/ui/components/Images'
import { TitledBlock } from 'app/ui/components/TitledBlock'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, plain, Scaling, scaleFactor, semibold } from 'app/ui/theme'
import type { ReactNode } from 'react'
import { Image, StyleSheet, Text, View } from 'react-native'

const { normalText, largerText } = Scaling.fontSizes

/**
 * React elements are immutable, so one instance created at load time can serve every row. It has
 * no colour of its own; each row passes gold through rightIconColor.
 */
const chevron = <ChevronRightIcon width={8 * scaleFactor} height={12 * scaleFactor} />

interface SummaryRowProps {
  title: string
  /**
   * This is used as a key into Images, so a new name here also needs an entry there.
   */
  image: 'DriverID' | 'Building' | 'Rules'
  onPress: PressAction
  children: ReactNode
}

/** Shows a part of the driver's data. Pressing it opens the screen that changes it. */
export function SummaryRow({ title, image, onPress, children }: SummaryRowProps) {
  return (
    <TitledBlock title={title} titleTextAlign="center" titleMarginBottom={4 * scaleFactor}>
      <Button
        width={0}
        height={72 * scaleFactor}
        bgColor={Colors.listItemColors.background}
        textColor={Colors.whiteColor}
        viewStyle={styles.row}
        leftIcon={<Image source={Images[image]} style={styles.image} />}
        mainElement={<View style={styles.texts}>{children}</View>}
        rightIcon={chevron}
        rightIconColor={Colors.goldColor}
        onPress={onPress}
      />
    </TitledBlock>
  )
}

export const Headline = ({ text }: { text: string }) => <Text style={styles.headline}>{text}</Text>

/** Shows a named value, either below the headline or instead of it. */
export function Detail({ name, value }: { name: string; value: string | null | undefined }) {
  // React renders nothing for a null or undefined value, so the line then consists of the name and
  // the dash.
  return (
    <Text style={styles.detail}>
      {name} - <Text style={CommonStyles.sansBold}>{value}</Text>
    </Text>
  )
}

interface SettingRowProps {
  icon: FontAwesomeName
  text: string
  onPress: PressAction
}

export function SettingRow({ icon, text, onPress }: SettingRowProps) {
  return (
    <Button
      text={text}
      width={0}
      height={48 * scaleFactor}
      fontSize={normalText}
      textStyle={styles.setting}
      bgColor={Colors.listItemColors.background}
      textColor={Colors.whiteColor}
      viewStyle={styles.row}
      leftIcon={<FontAwesomeIcon name={icon} size={largerText} style={styles.glyph} />}
      leftIconColor={Colors.goldColor}
      rightIcon={chevron}
      rightIconColor={Colors.goldColor}
      onPress={onPress}
    />
  )
}

/**
 * The image and the glyph's box share this width, so wide and narrow glyphs take up the same room
 * and the texts of both row kinds line up.
 */
const imageSize = 40 * scaleFactor

const styles = StyleSheet.create({
  row: { gap: 12 * scaleFactor, paddingHorizontal: 12 * scaleFactor },
  image: { width: imageSize, height: imageSize },
  texts: { flex: 1 },
  headline: semibold('largeText'),
  detail: plain('normalText'),
  setting: { ...CommonStyles.sansSemibold, textAlign: 'left' },
  glyph: { width: imageSize, textAlign: 'center' },
})
