/*
 * Serves two JSON protocols over sockets: one repeats which modules are in reach, the other links
 * a phone to one module and passes data both ways. Each accepted socket gets its own timer or
 * link, kept in a closure. The caller has to pass incoming text and the closing of the socket to
 * the handlers that `accept` returns, since these start and end that state.
 */
import type { PtLink, PtModule } from './PtModule'

/** The phone's end of a connection. */
interface Socket {
  send(text: string): void
  close(): void
}

const announcementMs = 2000

/** Lets the app find simulated modules and connect to them over sockets, which carry JSON. */
export class Simulator {
  constructor(private readonly modules: readonly PtModule[]) {}

  /** Accepts a connection. Phones open two kinds of them. */
  accept(protocol: string, phone: Socket) {
    return protocol === 'enumerator' ? this.announce(phone) : this.connect(phone)
  }

  private announce(phone: Socket) {
    const tell = () => {
      for (const { model, serialNumber: serial, isInReach } of this.modules)
        if (isInReach) phone.send(JSON.stringify({ device: model, rssi: -60, serial }))
    }
    let timer: ReturnType<typeof setInterval> | undefined
    return {
      onMessage() {
        tell()
        // Each message is answered at once, but only the first starts a timer, so the
        // announcements don't multiply.
        timer ??= setInterval(tell, announcementMs)
      },
      onClose: () => clearInterval(timer),
    }
  }

  private connect(phone: Socket) {
    let link: PtLink | undefined
    const send = (message: object) => phone.send(JSON.stringify(message))
    const open = (serial: unknown) => {
      const module = this.modules.find(({ serialNumber }) => serialNumber === serial)
      if (!module?.isInReach) {
        send({ error: `no module ${serial} in reach` })
        phone.close()
        return
      }
      // Sent before the link exists, so the phone hears of its success before any data of the
      // module.
      send({ ok: true })
      link = module.connect({ receive: data => send({ data }), lose: phone.close })
    }
    return {
      onMessage(text: string) {
        try {
          const { connect, data } = JSON.parse(text)
          if (connect) open(connect)
          // Data in the same message as `connect` goes over the new link. Without a link, it is
          // dropped.
          if (data) link?.send(data)
        } catch {
          send({ error: `can't read ${text}` })
        }
      },
      onClose: () => link?.close(),
    }
  }
}
