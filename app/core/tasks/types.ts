import type { Action, ActionType, ActionWith } from 'app/core/store'

/**
 * A step of a task, which has to be run with `yield*`. It isn't a promise. The type only looks like
 * one so that the linter reports a missing `yield*`. Without `yield*`, the step would silently do
 * nothing.
 */
export type Operation<T> = Body<T> & PromiseLike<never>

export type Body<T = unknown> = Generator<unknown, T, unknown>

/** The result of a function after its promise or task body has ended. */
export type Result<R> = R extends Generator<unknown, infer T, never> ? T : Awaited<R>

// biome-ignore lint/suspicious/noExplicitAny: a guard may ask for any kind of action
type Guard<A> = (action: any) => action is A
export type Predicate = (action: Action) => boolean
export type Pattern = ActionType | Predicate | readonly (ActionType | Predicate)[]

/** The actions that match a pattern. A plain predicate says nothing about their fields. */
export type Matching<P> =
  P extends ActionType<infer Payload>
    ? ActionWith<Payload>
    : P extends readonly (infer Item)[]
      ? Matching<Item>
      : P extends Guard<infer A>
        ? A
        : Action

/** A function that is dispatched like an action. The store's other middleware runs it. */
export type FunctionAction<R = unknown> = (context: never) => R

/** Receives an error that a child task didn't handle. Returns true if it has handled the error. */
export type ErrorHandler = (error: unknown) => unknown

export interface TaskHandle<T = unknown> {
  /**
   * Settles when the task and its children have ended. Resolves with undefined if the task was
   * stopped.
   */
  readonly done: Promise<T | undefined>
  cancel(): void
  isRunning(): boolean
}

/** The context that `createTaskRunner` receives. The app declares its services here. */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface TaskContext {}
