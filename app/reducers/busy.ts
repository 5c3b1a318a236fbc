import { CLEAR_BUSY_FLAG, SET_BUSY_FLAG } from 'app/actions/busy/types'
import { assert } from 'app/core/assert'
import { createReducer, on } from 'app/core/store'

export interface BusyState {
  isBusy: boolean
  /** In the order in which the flags were set. `tokens` has the same order. */
  reasons: readonly string[]
  tokens: readonly number[]
  /** The token of the next flag. */
  uniqueToken: number
  /** How the driver can cancel the work of a flag. */
  cancellation: { token: number; action: () => unknown } | null
}

export const busyReducer = createReducer<BusyState>(
  [
    on(SET_BUSY_FLAG, (state, { token, reason, cancelAction }) => {
      assert(!state.tokens.includes(token), `busy token ${token} is already being used`)
      return {
        isBusy: true,
        reasons: [...state.reasons, reason],
        tokens: [...state.tokens, token],
        uniqueToken: state.uniqueToken + 1,
        cancellation: cancelAction ? { token, action: cancelAction } : state.cancellation,
      }
    }),
    on(CLEAR_BUSY_FLAG, (state, { token }) => {
      const index = state.tokens.indexOf(token)
      assert(index >= 0, `busy token ${token} could not be found`)
      const reasons = state.reasons.filter((_, position) => position !== index)
      const tokens = state.tokens.filter((_, position) => position !== index)
      const cancellation = state.cancellation?.token === token ? null : state.cancellation
      return { ...state, isBusy: reasons.length > 0, reasons, tokens, cancellation }
    }),
  ],
  { isBusy: false, reasons: [], tokens: [], uniqueToken: 1, cancellation: null },
)
