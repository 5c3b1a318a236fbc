export type PermissionName = 'location' | 'pushNotifications' | 'storage'

export interface Permissions {
  /** "granted", "denied" or "restricted"; anything else means that the driver wasn't asked yet. */
  read(name: PermissionName): Promise<string>
  /** Tells when a permission may have changed while the application is in sight. */
  listen(onChange: () => void): () => void
  /** Asks the driver, if the system lets it. */
  request(name: PermissionName): Promise<void>
  /** Whether there are system settings to open. A browser's can't be. */
  hasSettings: boolean
  /** Opens the application's page of the system settings. */
  openSettings(): Promise<void>
}
