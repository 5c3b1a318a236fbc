import type { Action } from 'app/core/store'
import type { WizardName } from 'app/reducers/wizard'
import type { FunctionAction } from 'app/types'
import type { ComponentType } from 'react'

// biome-ignore lint/suspicious/noExplicitAny: each screen says what it is given and passes on
type Any = any
type Callback = (...args: Any[]) => unknown
type Exit<Args extends unknown[]> = (...args: Args) => Action | FunctionAction<unknown>

/** For each callback of a screen, the action that it dispatches. */
export type Exits<Props> = {
  [Name in keyof Props as NonNullable<Props[Name]> extends Callback ? Name : never]?: Exit<
    Parameters<Extract<Props[Name], Callback>>
  >
}

/** A screen as a route of a stack. */
export interface ConnectedScreen {
  getScreen: () => ComponentType<Any>
  exits: Readonly<Record<string, Exit<Any[]>>>
  wizards: readonly WizardName[]
}

/**
 * Makes a screen a route. It gets the route's parameters and its exits as properties; the flow
 * states named stay open while the route is in its stack. A function gives the screen, so that
 * its module loads when the driver opens it and not at the start.
 */
export const connectScreen = <Props extends object>(
  getScreen: () => ComponentType<Props>,
  exits: Exits<Props> = {},
  wizards: readonly WizardName[] = [],
): ConnectedScreen => ({ getScreen, exits: exits as ConnectedScreen['exits'], wizards })
