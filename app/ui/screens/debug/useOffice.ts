/*
 * Opens the embedded server after mounting, loads its chat, and then copies what the debug screens
 * need into React state on each change event.
 */
import { listen } from 'app/core/Emitter'
import type { ChannelEntry } from 'app/models/messaging/ChannelEntry'
import { useAppDispatch } from 'app/ui/hooks/store'
import { useEffect, useState } from 'react'
import type { BackendServer } from 'simulation/backend/BackendServer'
import { viewChannels } from 'simulation/backend/chat/viewChannels'
import { isMockBackend } from 'simulation/backend/createMockBackend'

interface OpenOffice {
  office: BackendServer['office']
  channels: readonly ChannelEntry[]
  isDispatcherQuiet: boolean
}

/**
 * Returns the dispatcher's side of the embedded backend. Undefined until it is open, or if the app
 * uses another backend.
 */
export function useOffice() {
  const dispatch = useAppDispatch()
  const [office, setOffice] = useState<OpenOffice>()
  useEffect(() => {
    let stop = () => {}
    let isOver = false
    const open = async () => {
      const server = await dispatch(({ backend }) =>
        isMockBackend(backend) ? backend.DEBUGGetServer() : null,
      )
      if (!server) return
      await server.chat.load()
      // The component may have unmounted during the awaits above. Cleanup would then have called
      // the empty stop already, and a listener added now would never be removed.
      if (isOver) return
      const show = () => {
        const { office, chat } = server
        // A new object each time makes React render again, even if office is still the same
        // reference.
        setOffice({
          office,
          channels: viewChannels(chat),
          isDispatcherQuiet: chat.isDispatcherQuiet,
        })
      }
      stop = listen(server.chat, 'change', show)
      // The listener only hears later changes, so the first snapshot has to be taken by hand.
      show()
    }
    void open()
    return () => {
      isOver = true
      stop()
    }
  }, [dispatch])
  return office
}
