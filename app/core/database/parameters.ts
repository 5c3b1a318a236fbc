// Quoted texts and comments come first, so that nothing inside them is taken for a parameter.
const tokens = /'[^']*'|"[^"]*"|`[^`]*`|\[[^\]]*\]|--.*|\/\*[\s\S]*?\*\/|@\w+|\?/g

/**
 * Turns "@name" into "?1", "?2" and so on by the first occurrence of the name, since not every
 * binding takes a list of values for named parameters.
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
