import { crashReporter } from 'app/platform/crashReporter'
import type { AsyncAction, FunctionAction } from 'app/types'

type Kind = 'immediate' | 'dispatch' | 'native' | 'unhandled-timeout'

/** Lets a developer see where a failure of each kind ends. "immediate" fails before any dispatch. */
export function throwException(kind: Kind = 'immediate'): FunctionAction<unknown> {
  if (kind === 'immediate') throw new Error('[debug] immediate exception')
  return exceptions[kind]
}

/** Ends the application as a fault in its native code would. Fails where there is none. */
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
