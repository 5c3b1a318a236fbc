import type { ActionWith } from 'app/core/store'
import type { WizardName } from 'app/reducers/wizard'
import type { FunctionAction } from 'app/types'
import type { FunctionComponent } from 'react'

// biome-ignore lint/suspicious/noExplicitAny: each screen declares its own parameters
type Any = any
type Callback = (...args: Any[]) => unknown
type Exit<Args extends unknown[]> = (...args: Args) => ActionWith<unknown> | FunctionAction<unknown>

/** The action that each callback of a screen dispatches. */
export type Exits<Props> = {
  [Name in keyof Props as NonNullable<Props[Name]> extends Callback ? Name : never]: Exit<
    Parameters<Extract<Props[Name], Callback>>
  >
}

/** A screen as a route that is opened with these parameters. */
export interface ConnectedScreen<Params = Any> {
  getScreen: () => FunctionComponent<Params>
  exits: Readonly<Record<string, Exit<Any[]>>>
  wizards: readonly WizardName[]
}

/**
 * The screens of a stack or of a part of it. There is one for each route, which provides the
 * parameters that the screen needs.
 */
export type Screens<Routes> = {
  readonly [Name in keyof Routes]: ConnectedScreen<RouteParams<Routes, Name>>
}

/** The parameters that a screen gets from its route. */
export type RouteParams<Routes, Name extends keyof Routes> = Routes[Name] extends undefined
  ? object
  : Routes[Name]

/**
 * Turns a screen into a route. The screen gets the route's parameters and its exits as props. The
 * named wizards stay open while the route is in its stack. The screen is passed as a function, so
 * that its module loads when the driver opens it and not at the start.
 */
export const connectScreen = <Props extends object>(
  getScreen: () => FunctionComponent<Props>,
  exits: Exits<Props>,
  wizards: readonly WizardName[] = [],
) => ({ getScreen, exits, wizards }) as unknown as ConnectedScreen<Omit<Props, keyof Exits<Props>>>
