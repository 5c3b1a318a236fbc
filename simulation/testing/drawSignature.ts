import { act } from 'react'
import { Svg } from 'react-native-svg'
import { vi } from 'vitest'

/** What a drawn signature becomes: the document that draws in tests makes no pictures. */
export const picture = btoa('\x89PNG\r\n\x1a\nscribble\0\0\0\0IEND\xaeB`\x82')

/** For tests: a stroke on the screen that takes signatures. */
export async function drawSignature() {
  const toDataURL = vi.spyOn(Svg.prototype, 'toDataURL')
  toDataURL.mockImplementation(callback =>
    callback(`${picture.slice(0, 9)}\r\n${picture.slice(9)}`),
  )
  const pad = document.querySelector('[aria-label^="Area to draw"]')!
  await act(async () => {
    for (const event of ['mousedown', 'mousemove', 'mouseup']) {
      pad.dispatchEvent(new MouseEvent(event, { bubbles: true, buttons: 1 }))
    }
  })
}
