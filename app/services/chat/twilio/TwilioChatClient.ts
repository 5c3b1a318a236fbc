import type { OpenClient } from '../types'

export const openClient: OpenClient = () => {
  throw new Error('not there yet')
}
