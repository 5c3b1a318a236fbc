/*
 * Builds the shared socket wrapper on the `ws` package's class.
 */
import { WebSocket as Connection } from 'ws'
import { createWebSockets } from './createWebSockets'

export const webSocket = createWebSockets(Connection as unknown as typeof WebSocket)
