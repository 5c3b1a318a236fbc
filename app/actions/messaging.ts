import type { AsyncAction } from 'app/types'

/** The place to turn events of the chat service into actions; there is no such service yet. */
export const initialize = (): AsyncAction => async () => {}

export const login = (): AsyncAction => async () => {}

export const logout = (): AsyncAction => async () => {}

interface NewMessage {
  text: string
  attributes?: object
}

/** Null is for the driver's first channel. */
export const sendMessage =
  (_channelSid: string | null, _message: NewMessage): AsyncAction =>
  async () => {}
