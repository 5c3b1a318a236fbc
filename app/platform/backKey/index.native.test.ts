// @vitest-environment node
// The phones' engine would run this with the file for Node in place of the tested one.
import { BackHandler } from 'react-native'
import { expect, test, vi } from 'vitest'
import { backKey } from './index.native'

test('back leaves the application only where there is nothing to go back to', () => {
  const listeners: Parameters<typeof BackHandler.addEventListener>[1][] = []
  vi.spyOn(BackHandler, 'addEventListener').mockImplementation((_, listener) => {
    listeners.push(listener)
    return { remove: () => listeners.splice(listeners.indexOf(listener), 1) }
  })
  // The newest listener comes first, and the phone takes a press that none has taken.
  const press = () =>
    listeners.toReversed().some(listener => listener({} as never)) ? 'taken' : 'left'
  const goBack = vi.fn()
  backKey.listen(goBack)
  expect(press()).toBe('left')
  expect(goBack).not.toHaveBeenCalled()

  const release = backKey.hold()
  expect(press()).toBe('taken')
  release()
  backKey.setSteps(1)
  expect(press()).toBe('taken')
  expect(goBack).toHaveBeenCalledOnce()
})
