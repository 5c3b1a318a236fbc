/** The form in which signatures are shown and recorded. */
export const toDataUri = (png: string) => `data:image/png;base64,${png}`
