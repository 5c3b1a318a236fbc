/*
 * Draws the side menu: a header with a close button, a list of destinations, and the driver's
 * picture, name and carrier. The list comes from a fixed table, from which messaging is dropped if
 * the carrier doesn't have it. Each button reads from the store whether it is the active item and
 * whether it needs an unread badge. Presses become navigation actions, so the menu keeps no
 * selection of its own. Before the login, the container renders nothing, and none of the parts
 * below it are mounted.
 */
import { copyAvatarFromPath } from 'app/actions/profile'
import { gotoMessaging, hideMainMenu } from 'app/actions/ui/appNavigation'
import { goto } from 'app/actions/ui/rootNavigation'
import type { DrawerItem } from 'app/actions/ui/types'
import { checkForUnreadMessages } from 'app/reducers/messages'
import { getActiveItem } from 'app/reducers/nav'
import { ProfilePictureButton } from 'app/ui/account/ProfilePictureButton'
import { Button } from 'app/ui/components/Button'
import { FontAwesomeIcon, IonIcon, SimpleLineIcon } from 'app/ui/components/GlyphIcons'
import { IconButton } from 'app/ui/components/IconButton'
import {
  ChevronRightIcon,
  type IconElement,
  type IconProps,
  IconWithNotificationBadge,
  recolorIcon,
} from 'app/ui/components/Icons'
import { Images } from 'app/ui/components/Images'
import { Spacer } from 'app/ui/components/Spacer'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native'

/**
 * The item serves as the React key, as the target of the navigation and as the value compared with
 * the active item, so it has to be unique in the table.
 */
interface MenuItem {
  item: DrawerItem
  title: string
  icon: IconElement
}

const { normalText, smallText, largerText, hugeText, headerNavButtonText } = Scaling.fontSizes
const glyphSize = Math.round(36 * scaleFactor)

/**
 * The order here is the order on screen. The icons have no color, because MenuIcon sets it
 * depending on whether the item is active. These elements are created while the module loads, so
 * ShieldIcon has to remain a hoisted function declaration; as a constant further down, it couldn't
 * be used yet.
 */
const items: readonly MenuItem[] = [
  {
    item: 'Dashboard',
    title: "Today's Trip",
    icon: <FontAwesomeIcon name="road" size={largerText} />,
  },
  {
    item: 'Messaging',
    title: 'Messaging',
    icon: <SimpleLineIcon name="speech" size={largerText} />,
  },
  {
    item: 'LogHistory',
    title: 'Log History',
    icon: <FontAwesomeIcon name="list-ul" size={largerText} />,
  },
  {
    item: 'VehicleInspection',
    title: 'Vehicle Inspection (DVIR)',
    icon: <FontAwesomeIcon name="wrench" size={largerText} />,
  },
  { item: 'DOTInspection', title: 'DOT Inspection', icon: <ShieldIcon /> },
  {
    item: 'Documents',
    title: 'Documents',
    icon: <FontAwesomeIcon name="file-text" size={largerText} />,
  },
  {
    item: 'DriverProfile',
    title: 'Driver Profile & Settings',
    icon: <FontAwesomeIcon name="cog" size={largerText} />,
  },
]

/** Shows the side menu. Before the login, there is nothing to choose from. */
export function MenuContainer() {
  const isOnboarding = useAppSelector(state => getActiveItem(state.nav) === 'Onboarding')
  return isOnboarding ? null : <Menu />
}

function Menu() {
  // Without a carrier in the store this is false, so messaging stays hidden until a carrier that
  // has it enabled is known.
  const hasMessaging = useAppSelector(state => Boolean(state.carrier?.isMessagingEnabled))
  const shownItems = items.filter(({ item }) => item !== 'Messaging' || hasMessaging)
  return (
    <View role="navigation" aria-label="Main menu" style={styles.menu}>
      <Spacer height={10 * scaleFactor} />
      <MenuHeader />
      <ScrollView>
        <Spacer height={10 * scaleFactor} />
        <Spacer height={scaleFactor} color={Colors.darkGrayColor} />
        {shownItems.map(item => (
          <MenuButton key={item.item} {...item} />
        ))}
        <Spacer height={10 * scaleFactor} />
        <DriverBlock />
        <Spacer height={10 * scaleFactor} />
      </ScrollView>
    </View>
  )
}

/**
 * The close button is positioned absolutely, so that it doesn't push the logo off center. Its
 * zIndex keeps it above the logo and the name, which are drawn later.
 */
function MenuHeader() {
  const dispatch = useAppDispatch()
  return (
    <View style={styles.centered}>
      <View style={styles.close}>
        <IconButton
          text="CLOSE"
          color={Colors.darkGrayColor}
          fontSize={headerNavButtonText}
          image={<IonIcon name="md-close" size={glyphSize} color={Colors.darkGrayColor} />}
          textStyle={{ marginTop: -8 / scaleFactor }}
          width={0}
          onPress={() => dispatch(hideMainMenu())}
        />
      </View>
      <Image source={Images.HomeLogo} style={styles.logo} />
      <Text style={[CommonStyles.futuraMedium, styles.largerText]}>Korvanta</Text>
    </View>
  )
}

function MenuButton({ item, title, icon }: MenuItem) {
  const dispatch = useAppDispatch()
  // Selecting a boolean rather than the active item itself means that a navigation changes the
  // result for just the old and the new button.
  const isActive = useAppSelector(state => getActiveItem(state.nav) === item)
  // Other items stop at the first comparison, so their buttons don't go through the chat channels.
  // The count is reduced to a boolean, so going from one unread message to two doesn't render the
  // button again.
  const hasUnread = useAppSelector(
    ({ messages, user }) =>
      item === 'Messaging' && checkForUnreadMessages(messages.chatChannels, user) > 0,
  )
  // The badge is purely visual, so the label says it in words for screen readers. Without unread
  // messages the label is left undefined. Messaging has its own action for opening it, while the
  // other items share goto.
  return (
    <Button
      text={title}
      aria-label={hasUnread ? `${title}, unread messages` : undefined}
      fontSize={normalText}
      textStyle={styles.title}
      width={0}
      height={48 * scaleFactor}
      borderRadius={0}
      bgColor={isActive ? Colors.goldColor : Colors.whiteColor}
      viewStyle={styles.item}
      leftIcon={<MenuIcon icon={icon} isActive={isActive} showBadge={hasUnread} />}
      rightIcon={<ChevronRightIcon width={normalText} height={normalText} />}
      onPress={() => (item === 'Messaging' ? dispatch(gotoMessaging()) : dispatch(goto(item)))}
    />
  )
}

interface MenuIconProps {
  icon: IconElement
  isActive: boolean
  showBadge: boolean
}

function MenuIcon({ icon, isActive, showBadge }: MenuIconProps) {
  // The active row is gold, so its icon is gold on a dark circle and stands out from the row. An
  // inactive icon is dark on white, like its row.
  const [color, backgroundColor] = isActive
    ? [Colors.goldColor, Colors.darkGrayColor]
    : [Colors.darkGrayColor, Colors.whiteColor]
  return (
    <IconWithNotificationBadge
      icon={<View style={[styles.icon, { backgroundColor }]}>{recolorIcon(icon, color)}</View>}
      showBadge={showBadge}
      badgeSize={8 * scaleFactor}
      badgeTopOffset={2 * scaleFactor}
      badgeRightOffset={-4 * scaleFactor}
    />
  )
}

function ShieldIcon({ tintColor }: IconProps) {
  return <Image source={Images.ShieldCheck} tintColor={tintColor} style={styles.shield} />
}

/**
 * The user and the carrier may both be missing, in which case the names stay blank and the
 * placeholder icon can take the place of the picture.
 */
function DriverBlock() {
  const driverName = useAppSelector(state => state.user?.fullName)
  const carrierName = useAppSelector(state => state.carrier?.name)
  const avatarPath = useAppSelector(state => state.user?.avatarPath ?? null)
  const dispatch = useAppDispatch()
  // The copying of a chosen picture runs through attempt, and the prompt from the same hook has to
  // be rendered along with it, which happens below the picture.
  const { prompt, attempt } = useNotice()
  return (
    <View style={styles.centered}>
      <ProfilePictureButton
        avatarPath={avatarPath}
        renderMissingAvatar={() => (
          <SimpleLineIcon name="user" size={glyphSize} color={Colors.goldColor} />
        )}
        profilePicViewStyle={styles.pictureFrame}
        profilePicImageStyle={styles.picture}
        onSelectNewProfilePicture={path => attempt(() => dispatch(copyAvatarFromPath(path)))}
      />
      {prompt}
      <Text style={[CommonStyles.sansSemibold, styles.largerText]}>{driverName}</Text>
      <Text style={[CommonStyles.openSansFont, styles.carrier]}>{carrierName}</Text>
    </View>
  )
}

/**
 * Half the size as radius turns the square into a circle, so a size of 56 gets a radius of 28.
 * Without "as const", the alignment values would widen to string, which the style types reject.
 */
const circle = (size: number) => ({
  width: size,
  height: size,
  borderRadius: size / 2,
  borderWidth: 1.5 * scaleFactor,
  borderColor: Colors.darkGrayColor,
  alignItems: 'center' as const,
  justifyContent: 'center' as const,
})

/**
 * The frame hides its overflow, because the picture fills it as a square and would otherwise show
 * its corners outside the circle.
 */
const styles = StyleSheet.create({
  menu: { flex: 1, backgroundColor: Colors.whiteColor },
  centered: { alignItems: 'center' },
  close: { position: 'absolute', zIndex: 1, left: 12 * scaleFactor, top: -8 * scaleFactor },
  logo: { width: Math.round(48 * scaleFactor), height: Math.round(48 * scaleFactor) },
  largerText: { color: Colors.darkGrayColor, fontSize: largerText, textAlign: 'center' },
  item: {
    borderBottomWidth: scaleFactor,
    borderBottomColor: Colors.darkGrayColor,
    paddingHorizontal: 20 * scaleFactor,
  },
  title: { ...CommonStyles.sansSemibold, textAlign: 'left', marginLeft: 10 * scaleFactor },
  icon: circle(hugeText),
  shield: { width: largerText, height: largerText },
  pictureFrame: { ...circle(Math.round(56 * scaleFactor)), overflow: 'hidden' },
  picture: { width: '100%', height: '100%' },
  carrier: { color: Colors.mediumGrayColor, fontSize: smallText, textAlign: 'center' },
})
