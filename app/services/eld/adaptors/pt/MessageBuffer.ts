/** Matches the last start of a message in its line. */
const beginning = /\$[A-Z]{3}&(?!.*\$[A-Z]{3}&)/

/** Longer than any message. */
const maxLength = 4096

/** Puts a module's messages together. They arrive in pieces, between "$" and a carriage return. */
export class MessageBuffer {
  private text = ''

  clear() {
    this.text = ''
  }

  /** Returns the first complete message. The text after it waits for the next bytes. */
  add(bytes: Uint8Array): string | null {
    this.text += String.fromCharCode(...bytes)
    const end = this.text.indexOf('\r')
    if (end < 0) {
      if (this.text.length > maxLength) this.clear()
      return null
    }
    const start = this.text.lastIndexOf('$') === 0 ? 0 : this.text.search(beginning)
    const message = start >= 0 && start < end ? this.text.slice(start + 1, end) : null
    this.text = this.text.slice(end + 1)
    return message
  }
}
