// @vitest-environment happy-dom
import { files } from 'app/platform/files'
import { createDataFolder } from 'simulation/testing/application'
import { expect, test, vi } from 'vitest'
import { shareFile } from './index.web'

// Each row names the error with which the browser refuses, or null if sharing works, and the
// number of downloads that must follow.
test.each([
  ['shares a file', null, 0],
  ['reports no error if the driver cancels', 'AbortError', 0],
  ['saves a file instead if the press was too long ago to share it', 'NotAllowedError', 1],
])('a browser %s', async (_, refusal, saved) => {
  const path = `${createDataFolder()}/report.pdf`
  await files.write(path, 'pages')
  const share = vi.fn(async () => {
    if (refusal) throw new DOMException('', refusal)
  })
  Object.assign(navigator, { canShare: () => true, share })
  // The fallback saves by clicking a link, so counting clicks counts saved files.
  const save = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()
  await shareFile({ path, type: 'application/pdf', title: 'Share', subject: 'Report' })
  expect(share).toHaveBeenCalledOnce()
  expect(save).toHaveBeenCalledTimes(saved)
  // The spy sits on a prototype that all rows share, so its calls would otherwise add up.
  save.mockRestore()
})
