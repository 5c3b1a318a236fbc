/*
 * Logs in on 18 new phone processes against a local backend, and compares the medians with and
 * without photos. Before each log-in the receipts are written again under the same ids and the
 * driver is saved without an install id, so that the two kinds differ only in their photos. The
 * time is the one the phone program answers with, after its process has started.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { MaxDocumentsToSync } from 'app/models/forms/documentConstants'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { findDemoDriver } from 'simulation/backend/seed'
import { listen } from '../backend/listen'
import { buildPhone } from '../phones/buildPhone'
import { PhoneProcess } from '../phones/PhoneProcess'
import { median } from './measure'

const rounds = 9
const photoSize = 900_000

/** Measures the login of a driver with receipts on a new phone, which must not wait for photos. */
export async function bench(report: (line: string) => void) {
  const folder = mkdtempSync(join(tmpdir(), 'papers-bench-'))
  const { backend, url, close } = await listen({ folder: join(folder, 'backend') })
  const driver = findDemoDriver(backend.db)
  const { program, remove } = await buildPhone()
  const times = { without: [] as number[], with: [] as number[] }
  for (let round = 0; round < rounds; round++) {
    // Take turns, because the machine may get slower.
    for (const kind of ['without', 'with'] as const) {
      await fileReceipts(backend, kind === 'with')
      backend.db.drivers.save({ ...driver, install_id: null })
      // A folder of its own, such as `with3`, keeps a phone from finding the data of an earlier
      // round.
      const phone = new PhoneProcess(program, join(folder, `${kind}${round}`), url)
      await phone.start()
      const answer = await phone.tell('timeLogIn')
      // A failed log-in ends the benchmark instead of adding a time to the median.
      if (answer?.error) throw new Error(answer.error)
      times[kind].push((answer!.result as { ms: number }).ms)
      await phone.kill()
    }
  }
  // With nine times, the median is the fifth in order of size.
  const [plain, photographed] = [times.without, times.with].map(ms => median(ms).toFixed(0))
  report(
    `log-in with ${MaxDocumentsToSync} receipts: ${plain} ms without photos, ${photographed} ms with`,
  )
  remove()
  await close()
  rmSync(folder, { recursive: true })
}

/** Replaces the driver's receipts. */
async function fileReceipts({ db }: BackendServer, isPhotographed: boolean) {
  const driver_id = findDemoDriver(db).id
  const [scheme] = db.documentSchemes.all()
  for (let i = 0; i < MaxDocumentsToSync; i++) {
    // Receipts lie an hour apart: number 0 is from now and number 5 from five hours ago.
    const time = new Date(Date.now() - i * 3_600_000).toISOString()
    const id = `photo-${i}`
    db.files.save({ id, type: 'image/jpeg', driver_id })
    db.writeFile(id, new Uint8Array(photoSize))
    // The photo files are stored in both cases. Only this value decides whether the receipt refers
    // to its file, so the backend holds equally many files either way.
    const value = isPhotographed ? { id } : null
    const answer = { type: 'file', name: 'receipt', default_value: null, created_at: time }
    db.documents.save({
      id: `receipt-${i}`,
      version: 1,
      driver_id,
      created_at: time,
      updated_at: time,
      scheme_id: scheme.id,
      logger_id: null,
      vehicle_id: null,
      responses: [{ ...answer, value, pristine: !isPhotographed }],
    })
  }
  // Awaited so that saving is over before the phone's log-in is timed.
  await db.save()
}
