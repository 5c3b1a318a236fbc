import { type ReactElement, useCallback, useState } from 'react'
import { describeFailure } from './describeFailure'
import { ErrorModal } from './ErrorModal'

interface Notice {
  text: string
  /** "DISMISS" if missing. */
  buttonText?: string
  /** A warning sign if missing. */
  icon?: ReactElement
  /** Called when the driver closes the notice. */
  onClose?: () => unknown
}

/** Lets a screen show a notice to the driver. The screen has to render `prompt`. */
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
  /** Runs the action of a press. If it fails, shows the error as a notice. */
  const attempt = useCallback(async (action: () => unknown) => {
    try {
      await action()
    } catch (error) {
      showNotice({ text: describeFailure(error) })
    }
  }, [])
  return { prompt, showNotice, attempt }
}
