export interface SharedFile {
  path: string
  /** Media type, for example "application/pdf". */
  type: string
  title: string
  /** Subject of the message that contains the file. */
  subject: string
}

/**
 * Shares a file with whatever the driver chooses. Resolves without an error if the driver cancels.
 */
export type ShareFile = (file: SharedFile) => Promise<void>
