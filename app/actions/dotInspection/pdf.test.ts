/*
 * Tests the PDF of an inspection at two levels. The first test runs the action and controls the
 * writer's timing and failures, to show that calls share one file per report. The others pass
 * altered days straight to the writer and examine the bytes of the file, where readPages recovers
 * the text positions.
 */
import { inflateSync } from 'node:zlib'
import { addWizard } from 'app/actions/wizard'
import { createDeferred } from 'app/core/async/Deferred'
import { printDay } from 'app/models/reports/printDay'
import { files } from 'app/platform/files'
import { pdf } from 'app/platform/pdf'
import { startPhoneWithDriver } from 'simulation/testing/phone'
import { expect, test, vi } from 'vitest'
import { generatePdfReport, generateReports } from '.'

/**
 * The wizard comes first, because the PDF action looks for the report in the wizard's state.
 */
async function prepare() {
  const phone = await startPhoneWithDriver()
  const { dispatch, getState } = phone
  dispatch(addWizard('dotInspection'))
  const today = getState().dailyLogs.today!.date
  const report = () => dispatch(generateReports({ today, numberOfDays: 7 }))
  return { ...phone, report, first: await report() }
}

test('each report has one PDF of its own, even after a failure', async () => {
  const { dispatch, getState, report } = await prepare()
  // Only the first write fails. Later calls reach the real writer.
  const write = vi.spyOn(pdf, 'write').mockRejectedValueOnce(new Error('the disk is full'))
  const share = () => dispatch(generatePdfReport())
  await expect(share()).rejects.toThrow('the disk is full')

  // Both calls come before the file is finished, so they must share one attempt.
  const [path] = await Promise.all([share(), share()])
  expect((await files.readText(path)).slice(0, 5)).toBe('%PDF-')
  expect(await share()).toBe(path)
  // One failed write and one successful write, although the PDF was requested three more times
  // after the failure.
  expect(write).toHaveBeenCalledTimes(2)
  expect(getState().wizard.dotInspection!.report!.outputs).toHaveLength(1)

  // A file that is finished late doesn't affect a newer report.
  await report()
  const ending = createDeferred()
  write.mockImplementationOnce(async (_, to) => {
    await ending.promise
    await files.write(to, 'late')
  })
  const late = share()
  // Wait until the late file has reached the writer. Otherwise the newer report's PDF could take
  // the delayed implementation instead.
  await expect.poll(() => write.mock.calls.length).toBe(3)
  await report()
  const newest = await share()
  const shown = getState().wizard.dotInspection!.report
  ending.resolve()
  expect(await files.readText(await late)).toBe('late')
  expect((await files.readText(newest)).slice(0, 5)).toBe('%PDF-')
  // The late PDF's promise resolves only after its output has been saved, so a wrong replacement
  // of the shown report would be visible by now.
  expect(getState().wizard.dotInspection!.report).toBe(shown)
})

test("an invalid signature image doesn't affect the rest of the PDF", async () => {
  const { first } = await prepare()
  const path = `${files.documents}/signed.pdf`
  const [day] = printDay(first.dailyReports[0], null)
  const sign = (image: string) => ({ ...day, signature: { statement: 'True', image, caption: '' } })
  const dot =
    'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='
  // One day with a broken image, one with a usable image and one without a signature: each must
  // still get at least one page.
  await pdf.write([sign('data:image/png;base64,AAAA'), sign(dot), day], path)
  const text = new TextDecoder('latin1').decode(await files.readBytes(path))
  expect(text.match(/\/Subtype \/Image/g)?.length).toBeGreaterThan(0)
  expect(text.match(/\/Type \/Page\b/g)?.length).toBeGreaterThanOrEqual(3)
})

test("long names don't push anything off the page", async () => {
  const { first } = await prepare()
  const path = `${files.documents}/long.pdf`
  const [day] = first.dailyReports
  const header = day.header.clone({ email: `${'w'.repeat(50)}@example.com` })
  await pdf.write(printDay(day.clone({ header }), null), path)
  const starts = readPages(await files.readBytes(path)).flat()
  // Guards the next check: if no text were found, the maximum would be -Infinity and would pass.
  expect(starts.length).toBeGreaterThan(50)
  expect(Math.max(...starts)).toBeLessThan(792)
})

test('an event with a long location stays on one page', async () => {
  const { first } = await prepare()
  const path = `${files.documents}/rows.pdf`
  const [day] = printDay(first.dailyReports[0], null)
  const columns = [
    { heading: 'No.', width: 10 },
    { heading: 'Location', width: 90 },
  ]
  // Each location has 1000 characters (25 times 40), so it wraps over many lines and the 40 rows
  // can't fit on one page.
  const rows = Array.from({ length: 40 }, () => ['7', 'Second gate of the yard. '.repeat(40)])
  await pdf.write([{ ...day, tables: [{ title: '', columns, rows }] }], path)
  // The first page is skipped. On the others, the first two texts are the headings and the third
  // is the first cell below them. If a location continued from the page before, the third text
  // would start at the second column instead of the first.
  const [, ...pages] = readPages(await files.readBytes(path))
  expect(pages.length).toBeGreaterThan(1)
  // Below the headings, each page starts with the number of an event.
  for (const [heading, , start] of pages) expect(start).toBe(heading)
})

/** Returns how far from the left each text starts, page by page. */
function readPages(bytes: Uint8Array) {
  // Latin-1 gives one character per byte, so positions in the text are also valid offsets in the
  // bytes.
  const text = new TextDecoder('latin1').decode(bytes)
  return [...text.matchAll(/\/FlateDecode\n>>\nstream\n/g)]
    .map(({ index, 0: { length } }) => {
      const end = text.indexOf('\nendstream', index)
      const page = inflateSync(bytes.subarray(index + length, end)).toString('latin1')
      // Matches the operator that places a text, and keeps the horizontal position: "1 0 0 1 36
      // 500 Tm" gives 36.
      return [...page.matchAll(/^1 0 0 1 ([\d.]+) [\d.]+ Tm$/gm)].map(([, x]) => Number(x))
    })
    .filter(starts => starts.length > 0)
}
