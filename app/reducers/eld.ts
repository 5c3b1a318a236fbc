import { createDriverReducer } from './createDriverReducer'

interface Position {
  latitude: number | null
  longitude: number | null
  hrLatitude: number | null
  hrLongitude: number | null
}

export interface EldState {
  /** The position written into ELD events; a letter says why there is none. */
  latitude: number | string
  longitude: number | string
  /** The same position at full precision. */
  hrLatitude: number | null
  hrLongitude: number | null
  locationDescription: string | null
  /** The two letters of a state, or "". */
  currentJurisdiction: string
  kmSinceLastFix: number | null
  locationFromPhone: boolean
  promptStoppedWhileDriving: boolean
  promptSecondsRemaining: number
  promptContinuePC: boolean
  deviceLocation: Position & {
    odoAtFixLoss: number | null
    odometer: number | null
    isCurrent: boolean
    updateTime: Temporal.Instant
  }
  phoneLocation: Position & { updateTime: Temporal.Instant }
  mappingLocation: Position
}

const nowhere: Position = { latitude: null, longitude: null, hrLatitude: null, hrLongitude: null }
const never = Temporal.Instant.fromEpochMilliseconds(0)

export const eldReducer = createDriverReducer<EldState>(
  {},
  {
    latitude: 'X',
    longitude: 'X',
    hrLatitude: null,
    hrLongitude: null,
    locationDescription: null,
    currentJurisdiction: '',
    kmSinceLastFix: null,
    locationFromPhone: false,
    promptStoppedWhileDriving: false,
    promptSecondsRemaining: 0,
    promptContinuePC: false,
    deviceLocation: {
      ...nowhere,
      odoAtFixLoss: null,
      odometer: null,
      isCurrent: false,
      updateTime: never,
    },
    phoneLocation: { ...nowhere, updateTime: never },
    mappingLocation: nowhere,
  },
)
