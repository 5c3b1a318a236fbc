const DOT_ATOM = /^[\w`!#$%&'*+/=?^{|}~-]+(\.[\w`!#$%&'*+/=?^{|}~-]+)*$/
// Inside the quotes, ASCII characters are allowed, except NUL and line breaks. Blanks, tabs, quotes
// and backslashes need a backslash in front.
const QUOTED = /^"([^\0\t\n\r "\\\u0080-\uffff]|\\[^\0\n\r\u0080-\uffff])*"$/
const DOMAIN = /^[a-z\d]([a-z\d-]{0,61}[a-z\d])?(\.[a-z\d]([a-z\d-]{0,61}[a-z\d])?)*$/i

export function isEmailAddress(text: string) {
  const [name, domain, ...rest] = text.split('@')
  return (
    rest.length === 0 &&
    domain !== undefined &&
    (DOT_ATOM.test(name) || QUOTED.test(name)) &&
    domain.toLowerCase() !== 'localhost' &&
    DOMAIN.test(domain)
  )
}
