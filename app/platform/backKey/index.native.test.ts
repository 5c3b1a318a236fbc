// @vitest-environment node
// The phones' engine would use the file for Node instead of the one that is tested here.
import { BackHandler } from 'react-native'
import { expect, test, vi } from 'vitest'
import { backKey } from './index.native'

test('the back key only leaves the app if there is nothing to go back to', () => {
  const listeners: Parameters<typeof BackHandler.addEventListener>[1][] = []
  vi.spyOn(BackHandler, 'addEventListener').mockImplementation((_, listener) => {
    listeners.push(listener)
    return { remove: () => listeners.splice(listeners.indexOf(listener), 1) }
  })
  // The newest listener is called first. If no listener handles a press, the phone does.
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
