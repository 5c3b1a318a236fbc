export interface SharedFile {
  path: string
  /** Such as "application/pdf". */
  type: string
  title: string
  /** Of the message that the file goes with. */
  subject: string
}

/** Hands a file to whatever the driver chooses; it ends quietly when the driver chooses nothing. */
export type ShareFile = (file: SharedFile) => Promise<void>
