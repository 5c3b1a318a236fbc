/** The needle's characters are all in the haystack, in their order, adjacent or not. */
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
