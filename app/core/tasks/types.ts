import type { Action, ActionType, ActionWith } from 'app/core/store'

/**
 * A step of a task, to be run with `yield*`. It is no promise: the type says so only to let the
 * linter report a forgotten `yield*`, which would do nothing without a word.
 */
export type Operation<T> = Body<T> & PromiseLike<never>

export type Body<T = unknown> = Generator<unknown, T, unknown>

/** What a function gives once its promise or its task body has come to the end. */
export type Result<R> = R extends Generator<unknown, infer T, never> ? T : Awaited<R>

// biome-ignore lint/suspicious/noExplicitAny: a guard may ask for any kind of action
type Guard<A> = (action: any) => action is A
export type Predicate = (action: Action) => boolean
export type Pattern = ActionType | Predicate | readonly (ActionType | Predicate)[]

/** The actions that match a pattern; a plain predicate says nothing about their fields. */
export type Matching<P> =
  P extends ActionType<infer Payload>
    ? ActionWith<Payload>
    : P extends readonly (infer Item)[]
      ? Matching<Item>
      : P extends Guard<infer A>
        ? A
        : Action

/** An action that the store's other middleware runs. */
export type FunctionAction<R = unknown> = (context: never) => R

/** Gets an error that escaped a child task; a result of true marks it as handled. */
export type ErrorHandler = (error: unknown) => unknown

export interface TaskHandle<T = unknown> {
  /** Settles when the task and its children have ended; with undefined when it was stopped. */
  readonly done: Promise<T | undefined>
  cancel(): void
  isRunning(): boolean
}

/** What `createTaskRunner` is given as context. The application declares its services here. */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface TaskContext {}
