import { act } from 'react'
import { Svg } from 'react-native-svg'
import { vi } from 'vitest'

/** The picture of a drawn signature. Test pages can't make pictures. */
export const picture = btoa('\x89PNG\r\n\x1a\nscribble\0\0\0\0IEND\xaeB`\x82')

/** Draws a stroke on the signature screen. */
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
