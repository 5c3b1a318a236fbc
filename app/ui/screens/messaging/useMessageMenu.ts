/*
 * Opens a menu for a message, from which its text can be copied or, if it was refused, sent again.
 * A message without text gets no menu.
 */
import { sendAgain } from 'app/actions/messaging'
import type { ChatMessage } from 'app/models/messaging/Messaging'
import { clipboard } from 'app/platform/clipboard'
import { useActionSheet } from 'app/ui/components/ActionSheet'
import { useAppDispatch } from 'app/ui/hooks/store'
import { usePressGuard } from 'app/ui/hooks/usePressGuard'

/** Returns a function that opens the menu of the message. */
export function useMessageMenu(message: ChatMessage) {
  const dispatch = useAppDispatch()
  const showActionSheet = useActionSheet()
  return usePressGuard(async () => {
    const { text, sendStatus } = message
    if (!text) return
    // "Send Again" shifts "Cancel" from 1 to 2, so the choice is compared by its label, not by its
    // index.
    const options = ['Copy Text', ...(sendStatus === 'refused' ? ['Send Again'] : []), 'Cancel']
    const index = await showActionSheet({ options, cancelButtonIndex: options.length - 1 })
    if (options[index] === 'Copy Text') await clipboard.copy(text)
    if (options[index] === 'Send Again') await dispatch(sendAgain(message))
  })
}
