/*
 * Gives the Redux hooks this app's state and dispatch types.
 */
import type { Dispatch, State } from 'app/types'
import { useDispatch, useSelector } from 'react-redux'

export const useAppSelector = useSelector.withTypes<State>()
export const useAppDispatch = useDispatch.withTypes<Dispatch>()
