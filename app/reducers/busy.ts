import { CLEAR_BUSY_FLAG, SET_BUSY_FLAG } from 'app/actions/busy/types'
import { assert } from 'app/core/assert'
import { createReducer, on } from 'app/core/store'

export interface BusyState {
  isBusy: boolean
  /** In the order in which the flags were set; `tokens` goes with it, position by position. */
  reasons: readonly string[]
  tokens: readonly number[]
  /** The token of the next flag. */
  uniqueToken: number
}

export const busyReducer = createReducer<BusyState>(
  [
    on(SET_BUSY_FLAG, (state, { token, reason }) => {
      assert(!state.tokens.includes(token), `busy token ${token} is already being used`)
      return {
        isBusy: true,
        reasons: [...state.reasons, reason],
        tokens: [...state.tokens, token],
        uniqueToken: state.uniqueToken + 1,
      }
    }),
    on(CLEAR_BUSY_FLAG, (state, { token }) => {
      const index = state.tokens.indexOf(token)
      assert(index >= 0, `busy token ${token} could not be found`)
      const reasons = state.reasons.filter((_, position) => position !== index)
      const tokens = state.tokens.filter((_, position) => position !== index)
      return { ...state, isBusy: reasons.length > 0, reasons, tokens }
    }),
  ],
  { isBusy: false, reasons: [], tokens: [], uniqueToken: 1 },
)
