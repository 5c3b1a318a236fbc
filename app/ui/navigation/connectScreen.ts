import type { ActionWith } from 'app/core/store'
import type { WizardName } from 'app/reducers/wizard'
import type { FunctionAction } from 'app/types'
import type { FunctionComponent } from 'react'

// biome-ignore lint/suspicious/noExplicitAny: each screen says what it is given and passes on
type Any = any
type Callback = (...args: Any[]) => unknown
type Exit<Args extends unknown[]> = (...args: Args) => ActionWith<unknown> | FunctionAction<unknown>

/** For each callback of a screen, the action that it dispatches. */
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

/** The screens of a stack or of a part of it: one for each route, which gives it what it needs. */
export type Screens<Routes> = {
  readonly [Name in keyof Routes]: ConnectedScreen<RouteParams<Routes, Name>>
}

/** What a screen gets from its route. */
export type RouteParams<Routes, Name extends keyof Routes> = Routes[Name] extends undefined
  ? object
  : Routes[Name]

/**
 * Makes a screen a route. It gets the route's parameters and its exits as properties; the flow
 * states named stay open while the route is in its stack. A function gives the screen, so that
 * its module loads when the driver opens it and not at the start.
 */
export const connectScreen = <Props extends object>(
  getScreen: () => FunctionComponent<Props>,
  exits: Exits<Props>,
  wizards: readonly WizardName[] = [],
) => ({ getScreen, exits, wizards }) as unknown as ConnectedScreen<Omit<Props, keyof Exits<Props>>>
