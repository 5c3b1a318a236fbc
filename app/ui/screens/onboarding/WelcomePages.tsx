/*
 * Introduces the app on four pages: a product page written out in full, followed by three drawn
 * from a table of pictures and texts. They share one page style and one limit for enlarged text,
 * and a hint below the pager stays in place while the pages change. The indicator is made fully
 * transparent, so that hint is what tells the driver to swipe.
 */
import { Images } from 'app/ui/components/Images'
import { PagedView } from 'app/ui/components/PagedView'
import { Colors, CommonStyles, Scaling, scaleValue } from 'app/ui/theme'
import { Image, type ImageSourcePropType, StyleSheet, Text, View } from 'react-native'

/**
 * Content of one page in the table. The product page is not among them, since it has a logo and a
 * slogan instead.
 */
interface Page {
  image: ImageSourcePropType
  /**
   * Height of the picture before scaling. The width is always that of the page, and `contain` fits
   * the whole picture into that area without distorting it.
   */
  height: number
  /**
   * Also serves as the React key, so no two pages may have the same title.
   */
  title: string
  text: string
}

/**
 * The order here is the order of swiping, after the product page.
 */
const pages: readonly Page[] = [
  {
    image: Images.PushNotification,
    height: 140,
    title: 'Focus on driving, not the app.',
    text: "In-app and push notifications will tell you when it's time to go off duty and to review and sign your logs.",
  },
  {
    image: Images.Notebook,
    height: 140,
    title: 'Easy DOT inspection.',
    text: 'Secure e-mail and on-device inspection all make law enforcement checks a breeze.',
  },
  {
    image: Images.DataSecurity,
    height: 130,
    title: 'Never lose your data.',
    text: 'On-device storage, cloud back-ups, and easy automatic bluetooth connections will keep your data up-to-date and you HOS compliant.',
  },
]

/** Shows what the app does for the driver, on pages to swipe through. */
export function WelcomePages() {
  return (
    <View style={styles.pages}>
      <PagedView indicatorOpacity={0} indicatorBorderColor={Colors.backgroundColor}>
        <View style={styles.page}>
          <Image source={Images.HomeLogo} style={styles.logo} />
          <Text role="heading" maxFontSizeMultiplier={largestText} style={styles.product}>
            Korvanta
          </Text>
          <Text maxFontSizeMultiplier={largestText} style={[styles.title, styles.slogan]}>
            {'Simple and cost-effective\nELD compliance.'}
          </Text>
        </View>
        {pages.map(({ image, height, title, text }) => (
          <View key={title} style={styles.page}>
            <Image source={image} style={[styles.picture, { height: scaleValue(height) }]} />
            <Text role="heading" maxFontSizeMultiplier={largestText} style={styles.title}>
              {title}
            </Text>
            <Text maxFontSizeMultiplier={largestText} style={styles.text}>
              {text}
            </Text>
          </View>
        ))}
      </PagedView>
      <Text maxFontSizeMultiplier={largestText} style={styles.hint}>
        Swipe to learn more
      </Text>
    </View>
  )
}

/** The largest text scale, because the pages don't scroll. */
const largestText = 1.2

/**
 * `as const` keeps `'center'` a literal type. As a plain `string` it would not be accepted for
 * `textAlign` in the styles below.
 */
const centered = { color: Colors.darkGrayColor, textAlign: 'center' } as const

/**
 * Where a style spreads a font and `centered`, its own entries come last and win. The slogan is
 * combined with `title` at its use, and adds only a margin.
 */
const styles = StyleSheet.create({
  pages: { flex: 1, backgroundColor: Colors.goldColor },
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: scaleValue(30),
    gap: scaleValue(10),
  },
  logo: { width: scaleValue(72), height: scaleValue(72) },
  product: { ...CommonStyles.futuraBold, ...centered, fontSize: scaleValue(40) },
  slogan: { marginTop: scaleValue(30) },
  picture: { width: '100%', resizeMode: 'contain' },
  title: { ...CommonStyles.sansSemibold, ...centered, fontSize: scaleValue(18) },
  text: { ...CommonStyles.openSansFont, ...centered, fontSize: scaleValue(16) },
  hint: {
    ...CommonStyles.openSansFont,
    ...centered,
    fontSize: Scaling.fontSizes.smallText,
    paddingBottom: scaleValue(8),
  },
})
