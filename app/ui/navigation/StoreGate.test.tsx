// @vitest-environment happy-dom
import { SET_CARRIER } from 'app/actions/profile/types'
import { Carrier } from 'app/models/ModelRegistry'
import { createAppStore } from 'app/store'
import type { Services, State } from 'app/types'
import { useAppSelector } from 'app/ui/hooks/store'
import { act, useState } from 'react'
import { Text } from 'react-native'
import { drawHideable } from 'simulation/testing/screen'
import { expect, test } from 'vitest'
import { StoreGate } from './StoreGate'

const getName = ({ carrier }: State) => carrier?.name
/**
 * Replaced by the state setter whenever `CarrierName` renders, so that the test can render it from
 * outside.
 */
let redraw = (_count: number) => {}

function CarrierName() {
  const name = useAppSelector(getName)
  const [, setCount] = useState(0)
  redraw = setCount
  return <Text>{name}</Text>
}

test('a screen that was hidden shows the latest state as soon as it is visible again', async () => {
  const store = createAppStore({} as Services)
  const hide = await drawHideable(
    store,
    <StoreGate isOpen>
      <CarrierName />
    </StoreGate>,
  )
  // React only checks for changes automatically if the last one came from the store.
  await act(async () => redraw(1))
  await hide(true)
  const carrier = new Carrier({ name: 'Prairie Lantern Freight' })
  // The hidden selector isn't subscribed, so it doesn't hear of this change.
  await act(async () => void store.dispatch({ type: SET_CARRIER, carrier }))
  // Effects of children run before those of their parent, so the selector has subscribed again
  // when the gate's effect calls `notify`. A call before that would find no listener, and the old
  // text could stay.
  await hide(false)
  expect(document.body.textContent).toBe(carrier.name)
})
