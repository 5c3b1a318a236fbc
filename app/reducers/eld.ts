/*
 * Keeps the position used for ELD events apart from the device, phone and mapping positions. Those
 * three are replaced whole by their own actions, while UPDATE_ELD_LOCATION goes through
 * `updateLocation`, which merges only the given fields and derives the jurisdiction from the
 * description. No source is chosen here: the action brings the result. The two prompts are
 * switched on and off independently of the positions.
 */
import {
  CANCEL_CONTINUE_PC,
  CANCEL_STOPPED_WHILE_DRIVING,
  PROMPT_CONTINUE_PC,
  PROMPT_STOPPED_WHILE_DRIVING,
  UPDATE_DEVICE_LOCATION,
  UPDATE_ELD_LOCATION,
  UPDATE_MAPPING_LOCATION,
  UPDATE_PHONE_LOCATION,
} from 'app/actions/eld/types'
import { on } from 'app/core/store'
import { createDriverReducer } from './createDriverReducer'

interface Position {
  latitude: number | null
  longitude: number | null
  hrLatitude: number | null
  hrLongitude: number | null
}

export interface EldState {
  /** The position for ELD events. A letter says why there is none. */
  latitude: number | string
  longitude: number | string
  /** The same position at full precision. */
  hrLatitude: number | null
  hrLongitude: number | null
  locationDescription: string | null
  /** The two-letter code of a state, or "". */
  currentJurisdiction: string
  kmSinceLastFix: number | null
  locationFromPhone: boolean
  promptStoppedWhileDriving: boolean
  promptSecondsRemaining: number
  promptContinuePC: boolean
  /**
   * Replaced as a whole, so an update has to bring all of its fields.
   */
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
/**
 * The Unix epoch stands for "no update yet". It is older than real updates, so `updateTime` needs
 * no null.
 */
const never = Temporal.Instant.fromEpochMilliseconds(0)

export const eldReducer = createDriverReducer<EldState>(
  [
    on(UPDATE_DEVICE_LOCATION, (state, { type, ...deviceLocation }) => ({
      ...state,
      deviceLocation,
    })),
    on(UPDATE_PHONE_LOCATION, (state, { type, ...phoneLocation }) => ({ ...state, phoneLocation })),
    on(UPDATE_MAPPING_LOCATION, (state, { type, ...mappingLocation }) => ({
      ...state,
      mappingLocation,
    })),
    on(UPDATE_ELD_LOCATION, (state, { type, ...location }) => updateLocation(state, location)),
    on(PROMPT_STOPPED_WHILE_DRIVING, (state, { secondsRemaining }) => ({
      ...state,
      promptStoppedWhileDriving: true,
      promptSecondsRemaining: secondsRemaining,
    })),
    on(CANCEL_STOPPED_WHILE_DRIVING, state => ({
      ...state,
      promptStoppedWhileDriving: false,
      promptSecondsRemaining: 0,
    })),
    on(PROMPT_CONTINUE_PC, state => ({ ...state, promptContinuePC: true })),
    on(CANCEL_CONTINUE_PC, state => ({ ...state, promptContinuePC: false })),
  ],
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

/** Changes to the position. Fields that are left out stay as they are. */
export type LocationChanges = Partial<
  Pick<
    EldState,
    | 'latitude'
    | 'longitude'
    | 'hrLatitude'
    | 'hrLongitude'
    | 'kmSinceLastFix'
    | 'locationDescription'
    | 'locationFromPhone'
  >
>

function updateLocation(state: EldState, changes: LocationChanges): EldState {
  // Drop undefined values, because spreading them would overwrite what is stored. Null stays,
  // because it is a value of its own: { latitude: 30.2, hrLatitude: undefined, kmSinceLastFix:
  // null } sets `latitude`, clears `kmSinceLastFix` and leaves `hrLatitude`.
  const given = Object.fromEntries(
    Object.entries(changes).filter(([_, value]) => value !== undefined),
  )
  // Undefined means that the description hasn't changed, so the jurisdiction stays as well. Null
  // means that there is no description, and the old jurisdiction goes with it.
  const { locationDescription } = changes
  const currentJurisdiction =
    locationDescription === undefined
      ? state.currentJurisdiction
      : findJurisdiction(locationDescription)
  return { ...state, ...given, currentJurisdiction }
}

/** Returns the state of a place such as "6mi N TX Austin". */
function findJurisdiction(locationDescription: string | null) {
  // The distance and direction are optional, and the two capitals need a space after them. "6mi N
  // TX Austin" and "TX Austin" both give "TX", while "Austin" gives no match.
  return locationDescription?.match(/^(?:\d+mi [NESW]+ )?([A-Z]{2}) /)?.[1] ?? ''
}
