const MASK = '***'
const SECRET_WORD = 'token|secret|passw|signature|authorization|cookie|pincode|bearer '
const secretWord = new RegExp(SECRET_WORD, 'i')
const secretStart = new RegExp(
  `(?:${SECRET_WORD.replace('|bearer ', '')})[\\w-]*(?:\\\\*["'])?\\s*[:=]\\s*(?:(?:bearer|basic)\\s+)?|\\bbearer\\s+`,
  'gi',
)

/** A copy without tokens, secrets, passwords and signatures, for anything that leaves the app's own storage. */
export function redact<T>(value: T): T {
  if (typeof value === 'string') return redactText(value) as T
  return value
}

function redactText(text: string) {
  if (!secretWord.test(text)) return text
  let result = ''
  let end = 0
  secretStart.lastIndex = 0
  for (let match = secretStart.exec(text); match; match = secretStart.exec(text)) {
    const start = secretStart.lastIndex
    result += text.slice(end, start) + MASK
    end = start + text.slice(start).search(/[\s,;&]|$/)
    secretStart.lastIndex = end
  }
  return result + text.slice(end)
}
