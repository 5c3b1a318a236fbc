import { files } from 'app/platform/files'
import type { LogHandler, LogRecord } from './records'

interface FileHandlerOptions {
  path: string
  format: (record: LogRecord) => string
  /** In bytes. A file that would exceed this becomes the first backup. */
  maxSize: number
  backupCount: number
  /** How long lines are collected before they are written together, in ms. */
  throttle: number
}

/**
 * How many lines can wait to be written. More only accumulate while the disk is full, and the oldest
 * are then dropped.
 */
const MAX_WAITING = 5000

export class FileHandler implements LogHandler {
  /** The current file and its backups, the newest first. Some may not exist. */
  readonly allPaths: readonly string[]
  private waiting: string[] = []
  private size: number | undefined
  private locks = 0
  private scheduled = false
  private writing = Promise.resolve()

  constructor(private readonly options: FileHandlerOptions) {
    const { path, backupCount } = options
    const backups = Array.from({ length: backupCount }, (_, index) => `${path}.${index + 1}`)
    this.allPaths = [path, ...backups]
  }

  get path() {
    return this.options.path
  }

  handle(record: LogRecord) {
    this.waiting.push(`${this.options.format(record)}\n`)
    this.schedule()
  }

  /** Writes the waiting lines, then leaves the files alone until `unlock`. */
  async lock() {
    this.locks++
    if (this.locks === 1) this.write()
    await this.writing
  }

  unlock() {
    this.locks--
    if (this.waiting.length) this.schedule()
  }

  private schedule() {
    if (this.scheduled || this.locks) return
    this.scheduled = true
    setTimeout(() => {
      this.scheduled = false
      if (!this.locks) this.write()
    }, this.options.throttle)
  }

  private write() {
    this.writing = this.writing.then(async () => {
      const lines = this.waiting
      this.waiting = []
      try {
        if (lines.length) await this.append(new TextEncoder().encode(lines.join('')))
      } catch {
        // At the first start, the folder may not exist yet. Later, the disk may be full.
        this.size = undefined
        this.waiting = [...lines, ...this.waiting].slice(-MAX_WAITING)
      }
    })
  }

  private async append(bytes: Uint8Array<ArrayBuffer>) {
    this.size ??= (await files.exists(this.path)) ? await files.size(this.path) : 0
    if (this.size > 0 && this.size + bytes.length > this.options.maxSize) {
      await this.rotate()
      this.size = 0
    }
    await files.append(this.path, bytes)
    this.size += bytes.length
  }

  private async rotate() {
    for (let index = this.allPaths.length - 1; index > 0; index--) {
      const newer = this.allPaths[index - 1]
      if (await files.exists(newer)) await files.move(newer, this.allPaths[index])
    }
  }
}
