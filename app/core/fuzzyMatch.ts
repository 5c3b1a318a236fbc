/**
 * Returns true if the haystack contains the needle's characters in the same order, adjacent or not.
 */
export function fuzzyMatch(needle: string, haystack: string, caseSensitive = false): boolean {
  if (!caseSensitive) return fuzzyMatch(needle.toLowerCase(), haystack.toLowerCase(), true)
  if (needle.length >= haystack.length) return needle === haystack
  let position = 0
  for (const character of needle) {
    position = haystack.indexOf(character, position) + character.length
    if (position < character.length) return false
  }
  return true
}
