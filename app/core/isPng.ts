/** Returns true if a Base64 text is a complete PNG. The end is missing if the image was cut off. */
export function isPng(base64: string) {
  try {
    const bytes = atob(base64)
    return bytes.startsWith('\x89PNG\r\n\x1a\n') && bytes.endsWith('IEND\xaeB`\x82')
  } catch {
    return false
  }
}
