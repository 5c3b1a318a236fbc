/** In milliseconds. People stay online between two requests. */
const LEAVING_TIME = 8000

/** Tracks who is online: people with an open request, or who had one a moment ago. */
export class Presence {
  private readonly held = new Map<string, number>()
  private readonly leaving = new Map<string, ReturnType<typeof setTimeout>>()

  constructor(private readonly onChange: (identity: string) => void) {}

  has(identity: string) {
    return this.held.has(identity) || this.leaving.has(identity)
  }

  async during<T>(identity: string, request: () => Promise<T>): Promise<T> {
    const isNew = !this.has(identity)
    clearTimeout(this.leaving.get(identity))
    this.leaving.delete(identity)
    this.held.set(identity, (this.held.get(identity) ?? 0) + 1)
    if (isNew) this.onChange(identity)
    try {
      return await request()
    } finally {
      this.release(identity)
    }
  }

  private release(identity: string) {
    const others = this.held.get(identity)! - 1
    if (others > 0) {
      this.held.set(identity, others)
      return
    }
    this.held.delete(identity)
    const leave = () => {
      this.leaving.delete(identity)
      this.onChange(identity)
    }
    this.leaving.set(identity, setTimeout(leave, LEAVING_TIME))
  }
}
