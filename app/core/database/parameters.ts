// Quoted texts and comments come first, so that nothing inside them is mistaken for a parameter.
const tokens = /'[^']*'|"[^"]*"|`[^`]*`|\[[^\]]*\]|--.*|\/\*[\s\S]*?\*\/|@\w+|\?/g

/**
 * Replaces "@name" with "?1", "?2" and so on, in the order in which the names first occur. Not
 * every binding accepts a list of values for named parameters.
 */
export function numberParameters(sql: string) {
  const parameters: string[] = []
  const text = sql.replace(tokens, token => {
    if (token === '?') parameters.push(token)
    if (token[0] !== '@') return token
    const known = parameters.indexOf(token)
    return `?${known < 0 ? parameters.push(token) : known + 1}`
  })
  return { text, count: parameters.length }
}
