import { Emitter } from 'app/core/Emitter'

export interface MappingEvents {
  /** Both are null when the position is lost. */
  mapPositionUpdated: { latitude: number | null; longitude: number | null }
}

/** Tells what the navigation knows. Silent as long as there is none. */
export class MappingService extends Emitter<MappingEvents> {}
