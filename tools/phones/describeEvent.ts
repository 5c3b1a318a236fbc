interface UploadedEvent {
  sequence_no?: unknown
  created_at?: unknown
  type?: unknown
}

/** Tells the events of all phones apart, though two phones may give two of them one number. */
export const describeEvent = ({ sequence_no, created_at, type }: UploadedEvent) =>
  `${sequence_no} ${type} ${created_at}`
