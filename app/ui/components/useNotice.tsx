import { type ReactElement, useCallback, useState } from 'react'
import { describeFailure } from './describeFailure'
import { ErrorModal } from './ErrorModal'

interface Notice {
  text: string
  /** "DISMISS" without it. */
  buttonText?: string
  /** A warning sign without it. */
  icon?: ReactElement
  /** Called when the driver has read it. */
  onClose?: () => unknown
}

/** For screens that have to tell the driver something: `prompt` is to be drawn. */
export function useNotice() {
  const [notice, showNotice] = useState<Notice | null>(null)
  const prompt = (
    <ErrorModal
      visible={notice !== null}
      icon={notice?.icon}
      errorText={notice?.text}
      buttonText={notice?.buttonText}
      onButtonPress={() => {
        showNotice(null)
        return notice?.onClose?.()
      }}
    />
  )
  /** Does what a press asks for; a failure becomes a notice. */
  const attempt = useCallback(async (action: () => unknown) => {
    try {
      await action()
    } catch (error) {
      showNotice({ text: describeFailure(error) })
    }
  }, [])
  return { prompt, showNotice, attempt }
}
