const MASK = '***'
const SECRETS = 'token|secret|passw|signature|authorization|pincode|api-?key'

const secret = new RegExp(SECRETS, 'i')
const mayHoldSecret = new RegExp(`${SECRETS}|bearer`, 'i')
// The name of a secret and everything up to its value, for example `"accessToken": ` or
// `password=`.
const secretStart = new RegExp(
  `(?:${SECRETS})[\\w-]{0,40}(?:\\\\*["'])?\\s*[:=]\\s*|\\bbearer\\s+`,
  'gi',
)
const quote = /(\\*)(["'])/y
const bracket = /[[{]/y
const plainValue = /(?:true|false|null|undefined|(-?[\d.]+))(?![^\s,;&)}\]])/y
const otherValue = /(?:(?:basic|bearer)\s+)?[^\s&]*/iy

/**
 * Returns a copy without tokens, secrets, passwords and signatures. Use it for everything that is
 * logged or reported. In texts, it finds `"password":"..."` and `password=...`. In objects, it
 * finds secrets by their keys.
 */
export function redact<T>(value: T): T {
  return (typeof value === 'string' ? redactText(value) : redactObject(value, new Map())) as T
}

function redactText(text: string) {
  if (!mayHoldSecret.test(text)) return text
  let result = ''
  let copied = 0
  secretStart.lastIndex = 0
  for (let name = secretStart.exec(text); name; name = secretStart.exec(text)) {
    const [start, end] = findValue(text, secretStart.lastIndex, /^token/i.test(name[0]))
    result += text.slice(copied, start) + (end > start ? MASK : '')
    copied = end
    secretStart.lastIndex = Math.max(end, secretStart.lastIndex)
  }
  return result + text.slice(copied)
}

function findValue(text: string, start: number, isToken: boolean): [number, number] {
  const quoted = matchAt(quote, text, start)
  if (quoted) {
    const inside = start + quoted[0].length
    return [inside, endOfQuoted(text, inside, quoted[1].length, quoted[2])]
  }
  if (matchAt(bracket, text, start)) return [start, endOfBrackets(text, start)]
  const plain = matchAt(plainValue, text, start)
  // The sequence numbers of busy flags are also called tokens.
  if (plain && (isToken || !plain[1])) return [start, start]
  return [start, start + (plain ?? matchAt(otherValue, text, start)!)[0].length]
}

function endOfQuoted(text: string, from: number, slashes: number, mark: string) {
  for (let end = text.indexOf(mark, from); end >= 0; end = text.indexOf(mark, end + 1)) {
    // In JSON inside JSON, the closing quote has as many backslashes as the opening one. Each
    // backslash in the value is written as twice that number plus two.
    if (slashesBefore(text, end, from) % (2 * slashes + 2) === slashes) return end - slashes
  }
  return text.length
}

function endOfBrackets(text: string, start: number) {
  const marks = /["[\]{}]/g
  marks.lastIndex = start
  let open = 0
  for (let mark = marks.exec(text); mark; mark = marks.exec(text)) {
    const next = marks.lastIndex
    if (mark[0] === '"') {
      const slashes = slashesBefore(text, mark.index, start)
      marks.lastIndex = endOfQuoted(text, next, slashes, '"') + slashes + 1
    } else if ('[{'.includes(mark[0])) open++
    else if (--open === 0) return next
  }
  return text.length
}

function slashesBefore(text: string, index: number, from: number) {
  let count = 0
  while (index - count > from && text[index - count - 1] === '\\') count++
  return count
}

function matchAt(pattern: RegExp, text: string, index: number) {
  pattern.lastIndex = index
  return pattern.exec(text)
}

function redactObject(value: unknown, copies: Map<object, unknown>): unknown {
  if (typeof value === 'string') return redactText(value)
  if (typeof value !== 'object' || value === null || ArrayBuffer.isView(value)) return value
  if (copies.has(value)) return copies.get(value)
  if ('toJSON' in value && typeof value.toJSON === 'function')
    return redactObject(value.toJSON(), copies)

  const source = value instanceof Error ? { ...value, message: value.message } : value
  const copy = (Array.isArray(value) ? [] : {}) as Record<string, unknown>
  copies.set(value, copy)
  for (const [key, item] of Object.entries(source))
    copy[key] = secret.test(key) && isSecretValue(item) ? MASK : redactObject(item, copies)
  return copy
}

const isSecretValue = (value: unknown) =>
  (typeof value === 'string' && value !== '') || (typeof value === 'object' && value !== null)
