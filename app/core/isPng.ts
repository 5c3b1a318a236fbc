/** Whether a Base64 text is a whole PNG: one that was cut off has no end. */
export function isPng(base64: string) {
  try {
    const bytes = atob(base64)
    return bytes.startsWith('\x89PNG\r\n\x1a\n') && bytes.endsWith('IEND\xaeB`\x82')
  } catch {
    return false
  }
}
