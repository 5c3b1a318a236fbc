import type { DownloadResponse, MapDataStatus } from './types'

/** Where the map data comes from. */
export interface MapSource {
  readonly installed: readonly string[]
  download(): DownloadResponse
  pause(): DownloadResponse
  resume(): DownloadResponse
  cancel(): DownloadResponse
  remove(): void
  onStatus: (status: MapDataStatus) => void
}

/** Returns the maps that come with the app, so there is nothing to download. */
export function createBundledMaps(): MapSource {
  const refuse = () => 'mapDownloadResponseFailurePreinstalled' as const
  return {
    installed: ['North America'],
    download() {
      this.onStatus({ type: 'mapDownloadResponse', response: refuse() })
      return refuse()
    },
    pause: refuse,
    resume: refuse,
    cancel: refuse,
    remove() {},
    onStatus() {},
  }
}
