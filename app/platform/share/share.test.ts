// @vitest-environment happy-dom
import { files } from 'app/platform/files'
import { createDataFolder } from 'simulation/testing/application'
import { expect, test, vi } from 'vitest'
import { shareFile } from './index.web'

test.each([
  ['shares a file', null, 0],
  ['takes it quietly when nobody is chosen', 'AbortError', 0],
  ['saves a file that took so long that sharing is refused', 'NotAllowedError', 1],
])('a browser %s', async (_, refusal, saved) => {
  const path = `${createDataFolder()}/report.pdf`
  await files.write(path, 'pages')
  const share = vi.fn(async () => {
    if (refusal) throw new DOMException('', refusal)
  })
  Object.assign(navigator, { canShare: () => true, share })
  const save = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue()
  await shareFile({ path, type: 'application/pdf', title: 'Share', subject: 'Report' })
  expect(share).toHaveBeenCalledOnce()
  expect(save).toHaveBeenCalledTimes(saved)
  save.mockRestore()
})
