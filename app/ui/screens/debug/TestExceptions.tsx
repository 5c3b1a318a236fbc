/*
 * Offers one button for each way to fail: while rendering, inside a dispatched action, or in
 * native code. The render failure takes a detour through state, because an error thrown in a press
 * handler would not be a render error.
 */
import { crash } from 'app/actions/app'
import { nativeCrash, throwException } from 'app/actions/debug/provokeFailure'
import { Button } from 'app/ui/components/Button'
import { useNotice } from 'app/ui/components/useNotice'
import { useAppDispatch } from 'app/ui/hooks/store'
import { useState } from 'react'
import { DebugScreen } from './DebugScreen'

/** Triggers each kind of failure that the app has to survive or report. */
export function TestExceptions({ onBack }: { onBack: () => unknown }) {
  const dispatch = useAppDispatch()
  const [renderException, setRenderException] = useState(false)
  const { prompt, attempt } = useNotice()
  // Nothing sets the flag back to false, so rendering this instance again throws again. Only a new
  // mount shows the buttons once more.
  if (renderException) throw new Error('[debug] render exception')

  // The keys are both the button texts and the React keys, so they must differ. Buttons appear in
  // this order.
  const buttons = {
    'THROW RENDER EXCEPTION': () => setRenderException(true),
    'THROW DISPATCH EXCEPTION': () => dispatch(throwException('dispatch')),
    'THROW NATIVE EXCEPTION': () => attempt(() => dispatch(throwException('native'))),
    'THROW UNHANDLED EXCEPTION': () => dispatch(throwException('unhandled-timeout')),
    'NATIVE CRASH': () => attempt(() => dispatch(nativeCrash())),
    'APP CRASH': () => dispatch(crash(new Error('[debug] app crash'))),
  }
  return (
    <DebugScreen title="Test Exceptions" onBack={onBack}>
      {Object.entries(buttons).map(([text, onPress]) => (
        <Button key={text} text={text} width={280} onPress={onPress} />
      ))}
      {prompt}
    </DebugScreen>
  )
}
