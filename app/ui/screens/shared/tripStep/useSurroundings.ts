import { getPosition } from 'app/actions/tripWorkflow'
import type { Surroundings } from 'app/models/tripWorkflow/taskRequirements'
import type { State } from 'app/types'
import { useAppSelector } from 'app/ui/hooks/store'
import { shallowEqual } from 'react-redux'

/** Returns whether the truck has what tasks and drives can require. */
export const useSurroundings = () => useAppSelector(getSurroundings, shallowEqual)

export const getSurroundings = (state: State): Surroundings => ({
  hasVehicle: Boolean(state.device.connectedTo && state.vehicle),
  hasLocation: getPosition(state) !== null,
})
