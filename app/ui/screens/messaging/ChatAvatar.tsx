/*
 * Draws a round avatar that falls back step by step: the picture if its file has a URI, then the
 * given initials, then those of the person's name, and dashes if there is no person either.
 */
import { useAppSelector } from 'app/ui/hooks/store'
import { useFileUri } from 'app/ui/hooks/useFileUri'
import { bold, Colors, scaleFactor } from 'app/ui/theme'
import { Image, StyleSheet, Text, View } from 'react-native'
import { getInitials, getMemberAvatar, getPersonName, type Person } from './people'

interface ChatAvatarProps {
  person?: Person
  /** Shown instead of the person's initials. */
  initials?: string
}

/** Shows a person's picture or initials. Screen readers skip it, because the name is next to it. */
export function ChatAvatar({ person, initials }: ChatAvatarProps) {
  const uri = useFileUri(useAppSelector(state => getMemberAvatar(state, person)))
  return (
    <View aria-hidden style={styles.circle}>
      {uri ? (
        <Image source={{ uri }} style={styles.picture} />
      ) : (
        <Text allowFontScaling={false} style={styles.initials}>
          {initials ?? (person ? getInitials(getPersonName(person)) : '--')}
        </Text>
      )}
    </View>
  )
}

/**
 * The circle, its radius and the picture all derive from this size, so they change together. The
 * initials ignore the system's font scaling because the circle doesn't grow with them.
 */
const size = 28 * scaleFactor

const styles = StyleSheet.create({
  circle: {
    width: size,
    height: size,
    borderRadius: size / 2,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.offWhiteColor,
  },
  picture: { width: size, height: size },
  initials: bold('smallText', Colors.darkGrayColor),
})
