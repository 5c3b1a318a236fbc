import { Colors, CommonStyles, Scaling, scaleFactor } from 'app/ui/theme'
import type { ReactElement } from 'react'
import {
  ActivityIndicator,
  FlatList,
  type FlatListProps,
  Platform,
  RefreshControl,
  StyleSheet,
  Text,
  View,
} from 'react-native'

export interface RefreshableListProps<Item>
  extends Omit<
    FlatListProps<Item>,
    'refreshControl' | 'ListHeaderComponent' | 'ListEmptyComponent'
  > {
  refreshing: boolean
  /** Called when the driver pulls the list down. */
  onRefresh: () => unknown
  /** Stands above the items and scrolls with them. */
  header?: ReactElement
  /** Stands in place of the items when there are none. */
  emptyText: string
}

const { colors, tintColor, titleColor, progressBackgroundColor } = Colors.refreshControlColors

/** A list that is read anew when it is pulled down, and shows when it is at it. */
export function RefreshableList<Item>({
  refreshing,
  onRefresh,
  header,
  emptyText,
  ...props
}: RefreshableListProps<Item>) {
  // Browsers have no such control.
  const needsIndicator = refreshing && Platform.OS === 'web'
  return (
    <FlatList
      keyboardShouldPersistTaps="handled"
      {...props}
      refreshControl={
        <RefreshControl
          refreshing={refreshing}
          onRefresh={onRefresh}
          title="Loading..."
          titleColor={titleColor}
          tintColor={tintColor}
          colors={[...colors]}
          progressBackgroundColor={progressBackgroundColor}
        />
      }
      ListHeaderComponent={
        <>
          {header}
          {needsIndicator && (
            <View style={styles.indicator} role="status">
              <ActivityIndicator color={tintColor} />
              <Text style={styles.text}>Loading...</Text>
            </View>
          )}
        </>
      }
      ListEmptyComponent={needsIndicator ? null : <Text style={styles.text}>{emptyText}</Text>}
    />
  )
}

const styles = StyleSheet.create({
  indicator: {
    flexDirection: 'row',
    justifyContent: 'center',
    gap: 10 * scaleFactor,
    paddingVertical: 10 * scaleFactor,
  },
  text: {
    ...CommonStyles.openSansFont,
    color: Colors.whiteColor,
    fontSize: Scaling.fontSizes.normalText,
    textAlign: 'center',
  },
})
