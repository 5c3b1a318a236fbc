import type { ActionWith } from 'app/core/store'
import type { rootReducer } from 'app/reducers'
import type { Services } from 'app/services/types'

export type { Services }

export type State = ReturnType<typeof rootReducer>

/** What every function action receives, and tasks get from `getServices`. */
export interface ActionContext extends Services {
  dispatch: Dispatch
  getState: () => State
}

/** An action that does something: `dispatch` calls it and returns what it returns. */
export type FunctionAction<T> = (context: ActionContext) => T
export type AsyncAction<T = void> = FunctionAction<Promise<T>>

export interface Dispatch {
  <T>(action: FunctionAction<T>): T
  <Payload>(action: ActionWith<Payload>): ActionWith<Payload>
}

declare module 'app/core/tasks/types' {
  interface TaskContext {
    services: ActionContext
  }
}
