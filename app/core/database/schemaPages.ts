import { sqlite } from 'app/platform/sqlite'

// The first page of a file and those that it leads to say where each table is. SQLite reads nothing
// of a file that lacks one of them, so a copy lies beside it: each page behind its number.

const copyOf = (path: string) => `${path}.schema`
const headerSize = 100
const numberSize = 4
const interiorPage = 5

/** Copies the pages when the schema has changed. All must have been written to the file itself. */
export async function keepSchemaPages(path: string) {
  const header = view(await sqlite.readBytes(path, 0, headerSize))
  if (header.byteLength < headerSize) return
  const copied = view(await sqlite.readBytes(copyOf(path), numberSize, headerSize))
  if (copied.byteLength === headerSize && getSchemaCookie(copied) === getSchemaCookie(header))
    return

  const size = getPageSize(header)
  const pages = new Map<number, Uint8Array>()
  const add = async (pageNo: number) => {
    const page = await sqlite.readBytes(path, (pageNo - 1) * size, size)
    pages.set(pageNo, page)
    for (const child of findChildren(view(page), pageNo)) await add(child)
  }
  await add(1)
  const copy = new Uint8Array(pages.size * (numberSize + size))
  for (const [index, [pageNo, page]] of [...pages].entries()) {
    const start = index * (numberSize + size)
    view(copy).setUint32(start, pageNo)
    copy.set(page, start + numberSize)
  }
  await sqlite.writeBytes(copyOf(path), 0, copy)
}

/** Mends a damaged, closed file by the copy; gives false when these pages are as they were. */
export async function restoreSchemaPages(path: string) {
  const copy = await sqlite.readBytes(copyOf(path), 0, 2 ** 20)
  if (copy.length < numberSize + headerSize) return false
  const header = view(copy.subarray(numberSize))
  const size = getPageSize(header)
  // Of a file that was cut off, too little would be found to tell what is missing.
  const lastByte = size * header.getUint32(28) - 1
  if ((await sqlite.readBytes(path, lastByte, 1)).length === 0) return false
  // The file has grown since. Without this mark SQLite takes its real length.
  copy.fill(0, numberSize + 92, numberSize + 96)
  let isMended = false
  for (let start = 0; start < copy.length; start += numberSize + size) {
    const pageNo = view(copy.subarray(start)).getUint32(0)
    const page = copy.subarray(start + numberSize, start + numberSize + size)
    const offset = (pageNo - 1) * size
    const found = await sqlite.readBytes(path, offset, size)
    // What the header counts changes all the time.
    const first = pageNo === 1 ? headerSize : 0
    if (found.length === size && page.every((byte, at) => at < first || byte === found[at]))
      continue
    await sqlite.writeBytes(path, offset, page)
    isMended = true
  }
  return isMended
}

const view = ({ buffer, byteOffset, byteLength }: Uint8Array) =>
  new DataView(buffer, byteOffset, byteLength)

const getSchemaCookie = (header: DataView) => header.getUint32(40)

/** The largest size doesn't fit in, and is written as 1. */
const getPageSize = (header: DataView) =>
  header.getUint16(16) === 1 ? 65536 : header.getUint16(16)

function findChildren(page: DataView, pageNo: number) {
  const start = pageNo === 1 ? headerSize : 0
  if (page.getUint8(start) !== interiorPage) return []
  const cellCount = page.getUint16(start + 3)
  const cells = Array.from({ length: cellCount }, (_, index) =>
    page.getUint16(start + 12 + 2 * index),
  )
  return [...cells.map(cell => page.getUint32(cell)), page.getUint32(start + 8)]
}
