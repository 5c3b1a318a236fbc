export type PermissionName = 'location' | 'pushNotifications' | 'storage'

export interface Permissions {
  /**
   * "granted", "denied" or "restricted". Anything else means that the driver hasn't been asked yet.
   */
  read(name: PermissionName): Promise<string>
  /** Reports that a permission may have changed while the app is visible. */
  listen(onChange: () => void): () => void
  /** Asks the driver, if the system allows it. */
  request(name: PermissionName): Promise<void>
  /** True if there are system settings to open. A page can't open a browser's settings. */
  hasSettings: boolean
  /** Opens the app's page in the system's settings. */
  openSettings(): Promise<void>
}
