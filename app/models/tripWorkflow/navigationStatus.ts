/**
 * Picks one title and text from the state of the map and the motion of the truck. The first check
 * that applies wins: a map that isn't ready hides a needed download, which in turn hides a running
 * navigation.
 */
interface MappingStatus {
  isReady: boolean
  isNavigating: boolean
  isMapDownloadNeeded: boolean
  mapDownloadState: string
}

/** Returns what a driver without trips reads below the map. There is only a text while driving. */
export function getNavigationStatusDescription(
  { isReady, isNavigating, isMapDownloadNeeded, mapDownloadState }: MappingStatus,
  inMotion: boolean,
  destinationName: string | null,
  destinationText: string | null,
): { title: string; text: string | null } {
  const describe = (title: string, text: string | null = null) => ({
    title,
    text: inMotion ? text : null,
  })
  if (!isReady) return describe('Preparing map')
  if (isMapDownloadNeeded) {
    const isDownloading = mapDownloadState === 'inProgress'
    return describe(isDownloading ? 'Downloading map data' : 'Map data download required')
  }
  // Without a destination text, the text while driving is an empty string and not null.
  if (isNavigating)
    return describe(`En route to ${destinationName ?? 'destination'}`, destinationText ?? '')
  return inMotion
    ? describe('Routing is disabled', 'Stop vehicle to enable navigation')
    : describe('Ready to navigate')
}
