import { firmwareUpgradeProgress } from 'app/actions/device'
import type { UpgradeContext } from 'app/actions/device/types'
import { assert } from 'app/core/assert'
import { call, delay, put } from 'app/core/tasks'
import { files } from 'app/platform/files'
import type { PtAdaptor } from 'app/services/eld/adaptors/pt/PtAdaptor'

const packetBytes = 20
const dataBytes = packetBytes - 1
const chunkBytes = 100 * dataBytes
/** The pause between packets. If they arrive faster, the module loses some. */
const pauseMs = 2

/** Sends a file to the module packet by packet, and reports the progress. */
export function* ptSendFirmware(
  path: string,
  size: number,
  adaptor: Pick<PtAdaptor, 'sendFileData'>,
  context: UpgradeContext,
) {
  const file = yield* call(() => files.readBytes(path))
  assert(file.length === size, `Read ${file.length} bytes but expected ${size} bytes`)
  for (let offset = 0; offset < size; offset += dataBytes) {
    if (offset % chunkBytes === 0)
      yield* put(firmwareUpgradeProgress({ progress: offset / size, context }))
    yield* delay(pauseMs)
    yield* call(() => adaptor.sendFileData(createPacket(file, offset)))
  }
}

/**
 * Creates a packet. Its first byte holds the length, the packet's number modulo 4, and a flag for
 * the last packet.
 */
function createPacket(file: Uint8Array, offset: number) {
  const data = file.subarray(offset, offset + dataBytes)
  const sequence = (offset / dataBytes) % 4
  const isLast = offset + dataBytes >= file.length
  const packet = new Uint8Array(packetBytes)
  packet[0] = data.length + sequence * 32 + (isLast ? 128 : 0)
  packet.set(data, 1)
  return packet
}
