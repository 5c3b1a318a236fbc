/*
 * Builds the shared socket wrapper on the engine's global `WebSocket`.
 */
import { createWebSockets } from './createWebSockets'

export const webSocket = createWebSockets(WebSocket)
