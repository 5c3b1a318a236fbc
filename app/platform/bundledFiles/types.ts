/** Files that come with the app. */
export interface BundledFiles {
  read(name: string): Promise<Uint8Array>
  /**
   * Returns an address from which every part of the app can read the file, as long as the app is
   * running.
   */
  locate(name: string): Promise<string>
}
