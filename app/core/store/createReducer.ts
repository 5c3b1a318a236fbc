export interface Action {
  type: string
}

export interface Reducer<S> {
  (state: S | undefined, action: Action): S
  /** Receives every action, after the handler of its type. */
  forwardingReducer?: (state: S, action: Action) => S
}

// Each handler names the type of its own action.
// biome-ignore lint/suspicious/noExplicitAny: the action's type decides which handler gets it
type Handlers<S> = Record<string, (state: S, action: any) => S>

export function createReducer<S>(handlers: Handlers<S>, initialState: S): Reducer<S> {
  const table = new Map(Object.entries(handlers))
  const reducer: Reducer<S> = (state = initialState, action) => {
    const handler = table.get(action.type)
    const next = handler ? handler(state, action) : state
    return reducer.forwardingReducer ? reducer.forwardingReducer(next, action) : next
  }
  return reducer
}
