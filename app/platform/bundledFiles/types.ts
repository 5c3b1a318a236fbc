/** Files that come with the application. */
export interface BundledFiles {
  read(name: string): Promise<Uint8Array>
  /** Where everything within the application can read it, as long as it runs. */
  locate(name: string): Promise<string>
}
