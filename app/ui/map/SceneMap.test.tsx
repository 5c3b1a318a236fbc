// @vitest-environment happy-dom
import { SceneStore } from 'app/services/navigation/SceneStore'
import type { NavigationSdk } from 'app/services/navigation/types'
import { createAppStore } from 'app/store'
import type { Services } from 'app/types'
import { act } from 'react'
import { drawHideable } from 'simulation/testing/screen'
import { expect, test } from 'vitest'
import { SceneMap } from './SceneMap'

test('a map that was hidden shows at once what has changed meanwhile', async () => {
  const scene = new SceneStore()
  const hide = await drawHideable(
    createAppStore({} as Services),
    <SceneMap
      sdk={{ scene } as NavigationSdk}
      mapViewType="mapViewType2DNoWidgets"
      orientationMode="mapOrientationNorthUp"
      covered={{}}
      isHidden={false}
      onFail={() => {}}
    />,
  )
  const getColors = () => document.querySelector('[style*=background]')!.getAttribute('style')
  const day = getColors()
  await hide(true)
  await act(async () => scene.set({ isNight: true }))
  await hide(false)
  expect(getColors()).not.toBe(day)
})
