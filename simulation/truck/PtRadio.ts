/*
 * Presents a PT module as a Bluetooth service with one characteristic each for commands, messages
 * and file data. Text from the module is framed, cut into packets and handed to the listeners that
 * monitor messages. Command packets are collected until one ends in a carriage return, and then go
 * to the module's link as one text, while file data goes there packet by packet. The listeners and
 * the unfinished command belong to one call of `connect`, so a new connection starts with neither.
 */
import type { Radio } from './Central'
import { createCharacteristic } from './createCharacteristic'
import type { PtModule } from './PtModule'

const packetLength = 20

/** Returns the ID of the service, or of its characteristic for commands, messages or files. */
export const getPtId = (number: 1 | 2 | 3 | 4) => `6e40000${number}-b5a3-f393-e0a9-e50e24dcca9e`

/** The Bluetooth side of a PT module. Messages are sent as bytes, in small packets. */
export class PtRadio implements Radio {
  readonly name: string
  readonly serviceIds = [getPtId(1)]

  constructor(private readonly module: PtModule) {
    this.name = `${module.model}_${module.serialNumber}`
  }

  get isInReach() {
    return this.module.isInReach
  }

  connect(onLost: () => void) {
    // A packet that arrives while this set is empty reaches nobody and isn't kept for later.
    const listeners = new Set<(error: null, packet: Uint8Array) => void>()
    const phone = {
      receive: (text: string) => {
        // A text of 25 characters has 27 with its frame, so it goes out as packets of 20 and 7
        // bytes.
        for (const packet of split(`$${text}\r`))
          for (const listener of listeners) listener(null, packet)
      },
      lose: onLost,
    }
    const link = this.module.connect(phone)
    let command = ''
    const take = async (packet: Uint8Array) => {
      command += toText(packet)
      if (!command.endsWith('\r')) return
      // Strips the frame, so `$AB\r` is passed on as `AB`.
      link.send(command.slice(1, -1))
      command = ''
    }
    const characteristics = [
      createCharacteristic(getPtId(2), { isWritableWithoutResponse: true, write: limit(take) }),
      createCharacteristic(getPtId(3), {
        monitor: listener => {
          listeners.add(listener)
          return () => listeners.delete(listener)
        },
      }),
      createCharacteristic(getPtId(4), {
        isWritableWithoutResponse: true,
        write: limit(async packet => link.sendFileData(packet)),
      }),
    ]
    return { services: [{ id: getPtId(1), characteristics }], close: () => link.close() }
  }
}

const toText = (bytes: Uint8Array) => String.fromCharCode(...bytes)

function split(text: string) {
  // One byte per character, which holds for codes up to 255.
  const bytes = Uint8Array.from(text, character => character.charCodeAt(0))
  const count = Math.ceil(bytes.length / packetLength)
  return Array.from({ length: count }, (_, index) =>
    bytes.slice(index * packetLength, (index + 1) * packetLength),
  )
}

/** Refuses packets that are too long for one write. */
const limit = (take: (packet: Uint8Array) => Promise<void>) => async (packet: Uint8Array) => {
  if (packet.length > packetLength) throw new Error(`${packet.length} bytes in one write`)
  await take(packet)
}
