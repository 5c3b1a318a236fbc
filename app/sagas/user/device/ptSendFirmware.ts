import { firmwareUpgradeProgress } from 'app/actions/device'
import type { UpgradeContext } from 'app/actions/device/types'
import { assert } from 'app/core/assert'
import { call, delay, put } from 'app/core/tasks'
import { files } from 'app/platform/files'
import type { PtAdaptor } from 'app/services/eld/adaptors/pt/PtAdaptor'

const packetBytes = 20
const dataBytes = packetBytes - 1
const chunkBytes = 100 * dataBytes
/** The module loses packets that come faster. */
const pauseMs = 2

/** Sends the module a file, packet by packet, and reports each chunk. */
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

/** The first byte holds the length, the packet's number modulo 4, and a mark on the last one. */
function createPacket(file: Uint8Array, offset: number) {
  const data = file.subarray(offset, offset + dataBytes)
  const sequence = (offset / dataBytes) % 4
  const isLast = offset + dataBytes >= file.length
  const packet = new Uint8Array(packetBytes)
  packet[0] = data.length + sequence * 32 + (isLast ? 128 : 0)
  packet.set(data, 1)
  return packet
}
