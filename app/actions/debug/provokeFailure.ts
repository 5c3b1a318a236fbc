import { crashReporter } from 'app/platform/crashReporter'
import type { AsyncAction, FunctionAction } from 'app/types'

type Kind = 'immediate' | 'dispatch' | 'native' | 'unhandled-timeout'

/**
 * Throws an error in one of several ways, so that a developer can see how each one is handled.
 * "immediate" throws before anything is dispatched.
 */
export function throwException(kind: Kind = 'immediate'): FunctionAction<unknown> {
  if (kind === 'immediate') throw new Error('[debug] immediate exception')
  return exceptions[kind]
}

/** Crashes the app as a fault in its native code would. Throws if there is no native code. */
export const nativeCrash = (): AsyncAction => () => crashReporter.crashNatively()

const exceptions = {
  dispatch: () => {
    throw new Error('[debug] dispatch exception')
  },
  native: nativeCrash(),
  'unhandled-timeout': () => {
    setTimeout(() => {
      throw new Error('[debug] unhandled timeout')
    }, 0)
  },
}
