import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { files } from 'app/platform/files'
import { useEffect, useState } from 'react'

const logger = getLogger('app.ui.hooks.useFileUri')

/**
 * An address under which an image can show the file; nothing until it is known, or without a file, and
 * null when there is none.
 */
export function useFileUri(path: string | null) {
  const [found, setFound] = useState<{ path: string; uri: string | null }>()
  useEffect(() => {
    if (path === null) return
    let isCurrent = true
    const address = files.uri(path)
    address.then(
      uri => isCurrent && setFound({ path, uri }),
      error => {
        logger.warn(`cannot show file=${path}, error=${describeError(error)}`)
        if (isCurrent) setFound({ path, uri: null })
      },
    )
    return () => {
      isCurrent = false
      // Else a browser keeps the address, and with it the file, until the page closes.
      address.then(URL.revokeObjectURL, () => {})
    }
  }, [path])
  return found?.path === path ? found?.uri : undefined
}
