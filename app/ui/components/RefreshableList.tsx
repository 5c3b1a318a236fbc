import { bold, Colors, plain, scaleFactor } from 'app/ui/theme'
import type { ReactElement } from 'react'
import {
  FlatList,
  type FlatListProps,
  Platform,
  RefreshControl,
  StyleSheet,
  Text,
  View,
} from 'react-native'
import { TextButton } from './TextButton'

export interface RefreshableListProps<Item>
  extends Omit<
    FlatListProps<Item>,
    'refreshControl' | 'ListHeaderComponent' | 'ListEmptyComponent'
  > {
  refreshing: boolean
  refreshingText?: string
  /** Called when the driver pulls the list down or, in a browser, presses the button above it. */
  onRefresh: () => unknown
  /** Shown above the items, and scrolls with them. */
  header?: ReactElement
  /** Shown if there are no items. */
  emptyText: string
  /** Shown above `emptyText`. */
  emptyIcon?: ReactElement
}

const { colors, tintColor, titleColor, progressBackgroundColor } = Colors.refreshControlColors

// A list can't be pulled down in a browser.
const isBrowser = Platform.OS === 'web'

/** Shows a list that reloads when the driver pulls it down, and indicates that it is loading. */
export function RefreshableList<Item>({
  refreshing,
  refreshingText = 'Loading...',
  onRefresh,
  header,
  emptyText,
  emptyIcon,
  ...props
}: RefreshableListProps<Item>) {
  return (
    <FlatList
      keyboardShouldPersistTaps="handled"
      {...props}
      refreshControl={
        <RefreshControl
          refreshing={refreshing}
          onRefresh={onRefresh}
          title={refreshingText}
          titleColor={titleColor}
          tintColor={tintColor}
          colors={[...colors]}
          progressBackgroundColor={progressBackgroundColor}
        />
      }
      ListHeaderComponent={
        <>
          {header}
          {isBrowser && (
            <TextButton
              text={refreshing ? refreshingText : 'REFRESH'}
              textStyle={styles.button}
              paddingVertical={12 * scaleFactor}
              onPress={onRefresh}
            />
          )}
        </>
      }
      ListEmptyComponent={
        refreshing ? null : (
          <View style={styles.empty}>
            {emptyIcon}
            <Text style={styles.text}>{emptyText}</Text>
          </View>
        )
      }
    />
  )
}

const styles = StyleSheet.create({
  empty: { alignItems: 'center', gap: 10 * scaleFactor },
  button: { ...bold('normalText', Colors.goldColor), textAlign: 'center' },
  text: { ...plain('normalText'), textAlign: 'center' },
})
