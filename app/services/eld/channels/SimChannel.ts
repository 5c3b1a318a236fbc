/*
 * Talks to a simulator over two kinds of WebSocket: one announces modules during enumeration, the
 * other carries the traffic of a single module as JSON. An announcement becomes an adaptor, which
 * `connect` links to its own socket, waits for the simulator's acceptance, and then configures.
 * Incoming data goes to the connected adaptor's parser. `link` and `enumWS` tell which sockets are
 * current, and callbacks compare their own socket with them to ignore events of sockets that were
 * given up.
 */
import { createDeferred } from 'app/core/async/Deferred'
import { toError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { webSocket } from 'app/platform/webSocket'
import type { Socket, WebSockets } from 'app/platform/webSocket/types'
import { PtAdaptor } from '../adaptors/pt/PtAdaptor'
import type { AdaptorChannel, DeviceAdaptor } from '../types'
import { DeviceChannel } from './DeviceChannel'

const logger = getLogger('app.services.eld.channels.sim')

const defaultPort = 1939
const pingMs = 1000
const connectTimeoutMs = 15_000
/** How long to wait before looking for a lost simulator again. */
const reopenMs = 5000

type Message = Readonly<Record<string, unknown>>

/** Connects to modules that a program on the network simulates, for developers. */
export class SimChannel extends DeviceChannel implements AdaptorChannel {
  /** A host name or an IP address. A port may follow. */
  wsHost = 'localhost'
  /**
   * Stays true while the simulator is lost, which is what lets the timer in `openEnumerator` open
   * a new socket.
   */
  private isEnumerating = false
  private enumWS: Socket | null = null
  private isConnecting = false
  /** The connection to the module that is connected or being connected. */
  private link: { adaptor: DeviceAdaptor; socket: Socket } | null = null
  private pingTimer: ReturnType<typeof setInterval> | undefined

  constructor(private readonly sockets: WebSockets = webSocket) {
    super()
  }

  beginEnumeration() {
    this.isEnumerating = true
    this.openEnumerator()
  }

  endEnumeration() {
    // A reopening timer may still be pending. It finds this flag false and does nothing.
    this.isEnumerating = false
    this.enumWS?.close()
    this.enumWS = null
  }

  async connect(adaptor: DeviceAdaptor) {
    this.isConnecting = true
    try {
      await this.openLink(adaptor)
      // Set before the configuration, because `handleMessage` passes data only to the connected
      // adaptor, and `forward` reports changes only for it.
      this.connectedAdaptor = adaptor
      this.pingTimer = setInterval(() => this.send({ ping: true }), pingMs)
      this.forward(adaptor)
      await adaptor.configureDevice([])
    } catch (error) {
      logger.debug(`error during connect: ${toError(error).message}`)
      // If the socket stayed open, the simulator would still treat the module as connected.
      await this.disconnect(adaptor)
      throw error
    } finally {
      this.isConnecting = false
    }
    if (adaptor.vin !== null) this.onPropertyChanged({ name: 'vin', value: adaptor.vin })
  }

  async disconnect(adaptor: DeviceAdaptor) {
    // An adaptor that doesn't own the link only gets closed, so a late call for an old one leaves
    // the current connection alone.
    if (this.link?.adaptor === adaptor) {
      const { socket } = this.link
      // Clear the link before closing the socket. Otherwise `onClose` would take the requested
      // disconnect for a lost connection and report it.
      this.link = null
      clearInterval(this.pingTimer)
      this.endStream()
      this.endForwarding()
      this.connectedAdaptor = null
      socket.close()
    }
    await adaptor.closeDevice()
  }

  async onDeviceDisconnected(_error: Error | null, adaptor: DeviceAdaptor) {
    await this.disconnect(adaptor)
    this.emit('disconnected', adaptor)
  }

  async DEBUGsendCmd(text: string) {
    if (text) this.sendSimCommand(text)
  }

  sendSimCommand(text: string) {
    // Called only for its exception, because `send` silently drops messages when there is no link.
    this.getConnectedAdaptor()
    this.send({ data: text })
  }

  private openEnumerator() {
    if (!this.isEnumerating || this.enumWS) return
    try {
      // The callbacks use `socket`, so they must not run before `open` has returned.
      const socket = this.sockets.open(this.getUrl(), 'enumerator', {
        onOpen: () => socket.send('hello world'),
        onMessage: text => {
          const message = readObject(text, 'enumWS.onmessage')
          if (message && this.enumWS === socket && !this.isConnecting)
            this.handleAnnouncement(message)
        },
        onError: message => logger.debug(`enumWS.onerror: ${message}`),
        onClose: () => {
          logger.debug('enumWS.onclose')
          // After `endEnumeration` the socket is no longer the current one, so its closing doesn't
          // schedule a new attempt.
          if (this.enumWS !== socket) return
          this.enumWS = null
          setTimeout(() => this.openEnumerator(), reopenMs)
        },
      })
      this.enumWS = socket
    } catch (error) {
      // A developer has typed the host, so it may be invalid.
      logger.warn(`enumWS.onerror: ${toError(error).message}`)
    }
  }

  private handleAnnouncement({ device, rssi, serial }: Message) {
    if (device !== 'PT30') {
      logger.debug(`unknown device type ${device}`)
      return
    }
    const handle = { name: device, rssi: typeof rssi === 'number' ? rssi : null }
    // Each announcement creates a new adaptor, even for a module found before. Adaptors are
    // compared by identity, so `disconnect` needs the same object that was given to `connect`.
    this.foundDevice(new PtAdaptor(handle, this, `${serial}`))
  }

  /** Resolves when the simulator has accepted the connection to the module. */
  private async openLink(adaptor: DeviceAdaptor) {
    const answer = createDeferred()
    const timer = setTimeout(() => answer.reject(new Error('timeout')), connectTimeoutMs)
    // The first message is the simulator's answer to the request. Those after an acceptance are
    // the module's traffic.
    let isAccepted = false
    try {
      const socket = this.sockets.open(this.getUrl(), 'device', {
        onOpen: () => socket.send(JSON.stringify({ connect: adaptor.serialNumber })),
        onMessage: text => {
          const message = readObject(text, 'handleMessage: JSON.parse:')
          if (isAccepted) {
            if (message) this.handleMessage(message)
          } else if (message && !message.error) {
            isAccepted = true
            answer.resolve()
          } else {
            answer.reject(new Error(`${message?.error ?? 'unreadable answer'}`))
          }
        },
        onError: message => {
          logger.debug(`WebSocket error ${message}`)
          answer.reject(new Error(message))
        },
        onClose: () => {
          // Has no effect once the answer has arrived, because a settled promise can't change.
          answer.reject(new Error('the simulator closed the connection'))
          if (isAccepted && this.link?.socket === socket)
            void this.onDeviceDisconnected(null, adaptor)
        },
      })
      // Set before the answer arrives, so that `disconnect` can close the socket after a refusal
      // or a timeout.
      this.link = { adaptor, socket }
      await answer.promise
    } finally {
      clearTimeout(timer)
    }
  }

  private handleMessage({ data, error }: Message) {
    if (error) logger.debug(`error from eldsim: ${error}`)
    if (typeof data === 'string') this.connectedAdaptor?.parseMessage?.(data)
  }

  private send(message: object) {
    this.link?.socket.send(JSON.stringify(message))
  }

  private getUrl() {
    // `localhost` gets the default port and becomes `localhost:1939`, while `localhost:8080` stays
    // as it is.
    return `ws://${this.wsHost}${/:\d+$/.test(this.wsHost) ? '' : `:${defaultPort}`}`
  }
}

/** Returns null if the text is not a JSON object. */
function readObject(text: string, place: string): Message | null {
  try {
    const value = JSON.parse(text)
    if (typeof value === 'object' && value !== null) return value
    // Valid JSON such as `5` or `null` ends up here, and is logged like text that can't be parsed.
    throw new Error(`no object: ${text}`)
  } catch (error) {
    logger.warn(`${place} ${toError(error).message}`)
    return null
  }
}
