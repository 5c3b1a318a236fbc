/** Files that come with the application. */
export interface BundledFiles {
  read(name: string): Promise<Uint8Array>
}
