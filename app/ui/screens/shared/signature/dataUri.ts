/** Returns a signature in the format in which it is displayed and recorded. */
export const toDataUri = (png: string) => `data:image/png;base64,${png}`
