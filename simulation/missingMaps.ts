/*
 * Plays a map download with a timer instead of a network. Starting or resuming sets the timer,
 * whose ticks add to the size and report progress through onStatus, until the download fails once
 * past 60 percent or succeeds.
 */
import type { MapSource } from 'app/services/navigation/maps'
import type { MapDataStatus } from 'app/services/navigation/types'

const fileSize = 2.5e9
const tickMs = 250

type Progress = Extract<MapDataStatus, { type: 'mapDataUpdate' }>['status']

/** Simulates a phone that has to download its maps, and that runs out of space the first time. */
export function createMissingMaps(seconds = 20): MapSource {
  let downloadSize = 0
  let isFull = true
  let timer: ReturnType<typeof setInterval> | undefined
  const tell = (status: Progress) =>
    maps.onStatus({ type: 'mapDataUpdate', status, mapInfo: { downloadSize, fileSize } })
  const load = () => {
    // With 20 seconds, a tick adds 31.25 million bytes, so 80 ticks fill the file. The minimum
    // makes the size end exactly on fileSize, which the check for success needs.
    downloadSize = Math.min(fileSize, downloadSize + (fileSize * tickMs) / (1000 * seconds))
    if (isFull && downloadSize > 0.6 * fileSize) {
      // The size is kept, so the next start continues past this point.
      isFull = false
      clearInterval(timer)
      const response = 'mapDownloadResponseFailureInsufficientDiskSpace'
      maps.onStatus({ type: 'mapDownloadResponse', response })
    } else if (downloadSize === fileSize) {
      clearInterval(timer)
      // Set before telling, so that a handler already sees the maps.
      maps.installed = ['North America']
      tell('downloadStatusSucceeded')
    } else {
      tell('downloadStatusDownloading')
    }
  }
  const run = () => {
    // Stops a timer that still runs, or two would count at once.
    clearInterval(timer)
    timer = setInterval(load, tickMs)
    return 'mapDownloadResponseSuccess' as const
  }
  const stop = () => {
    clearInterval(timer)
    return 'mapDownloadResponseSuccess' as const
  }
  const maps: MapSource & { installed: readonly string[] } = {
    installed: [],
    download: run,
    resume: run,
    pause() {
      stop()
      tell('downloadStatusPaused')
      return 'mapDownloadResponseSuccess'
    },
    cancel: stop,
    remove() {
      stop()
      downloadSize = 0
    },
    // Does nothing until a handler is assigned. It is looked up at each call, so a later handler
    // is used at once.
    onStatus() {},
  }
  return maps
}
