import type { ActionType, ActionWith } from './actionType'

export interface Action {
  type: string
}

export interface Reducer<S> {
  (state: S | undefined, action: Action): S
  /** Receives every action, after the handler of its type. */
  forwardingReducer?: (state: S, action: Action) => S
}

type Handler<S> = (state: S, action: never) => S
export type Handlers<S> = readonly (readonly [type: string, handler: Handler<S>])[]

export function createReducer<S>(handlers: Handlers<S>, initialState: S): Reducer<S> {
  const table = new Map(handlers)
  const reducer: Reducer<S> = (state = initialState, action) => {
    const handler = table.get(action.type)
    const next = handler ? handler(state, action as never) : state
    return reducer.forwardingReducer ? reducer.forwardingReducer(next, action) : next
  }
  return reducer
}

/** Declares how a reducer handles the actions of one type. */
export const on = <S, Payload>(
  type: ActionType<Payload>,
  handler: (state: S, action: ActionWith<Payload>) => NoInfer<S>,
): Handlers<S>[number] => [type, handler]
