/*
 * Draws one module of the list as a row that can be pressed, with a mark for its connection, its
 * name and an icon for its signal. The parent decides what state the module is in and what a press
 * does; the row keeps no state.
 */
import type { Device } from 'app/models/ModelRegistry'
import { IonIcon } from 'app/ui/components/GlyphIcons'
import {
  Signal05Icon,
  Signal15Icon,
  Signal25Icon,
  Signal35Icon,
  Signal45Icon,
  Signal55Icon,
} from 'app/ui/components/Icons'
import { TouchableOpacity } from 'app/ui/components/Touchables'
import type { PressAction } from 'app/ui/hooks/usePressGuard'
import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'

interface DeviceRowProps {
  device: Device
  isConnected: boolean
  isConnecting: boolean
  onPress: PressAction
}

export function DeviceRow({ device, isConnected, isConnecting, onPress }: DeviceRowProps) {
  const { displayName, rssi } = device
  const color = isConnected || isConnecting ? Colors.goldColor : Colors.offWhiteColor
  // Added to the label because a screen reader can't convey the mark or the colour. If both flags
  // are set, connected wins. The tests also find a row by this text, as in 'PT30 123456,
  // connected'.
  const state = (isConnected && ', connected') || (isConnecting && ', connecting') || ''
  const SignalIcon = findSignalIcon(rssi)
  return (
    <TouchableOpacity aria-label={displayName + state} onPress={onPress} style={styles.row}>
      <View style={styles.mark}>
        {isConnected && <IonIcon name="md-checkbox" size={iconSize} color={Colors.goldColor} />}
        {isConnecting && <ActivityIndicator size="small" color={Colors.goldColor} />}
      </View>
      <Text style={[styles.name, { color }]}>{displayName}</Text>
      <SignalIcon width={iconSize} height={iconSize} />
    </TouchableOpacity>
  )
}

/** Each icon applies to signals weaker than its limit in dBm. */
const signalIcons = [
  [-90, Signal05Icon],
  [-80, Signal15Icon],
  [-70, Signal25Icon],
  [-67, Signal35Icon],
  [-30, Signal45Icon],
] as const

/**
 * Takes the first limit above the value, so the limits have to stay in ascending order. For
 * example, -75 is not below -90 or -80 but is below -70, which gives Signal25Icon. A value of -30
 * or more matches no limit and gets Signal55Icon, and so does null.
 */
const findSignalIcon = (rssi: number | null) =>
  signalIcons.find(([limit]) => rssi !== null && rssi < limit)?.[1] ?? Signal55Icon

const iconSize = Scaling.commonSizes.size20

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10 * scaleFactor,
    minHeight: 48 * scaleFactor,
    paddingHorizontal: 10 * scaleFactor,
    borderRadius: 3 * scaleFactor,
    backgroundColor: Colors.listItemColors.background,
  },
  mark: { width: iconSize, alignItems: 'center' },
  name: { ...CommonStyles.sansSemibold, flex: 1, fontSize: Scaling.fontSizes.normalText },
})
