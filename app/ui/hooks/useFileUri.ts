import { describeError } from 'app/core/errors'
import { getLogger } from 'app/core/logging'
import { files } from 'app/platform/files'
import { useEffect, useState } from 'react'

const logger = getLogger('app.ui.hooks.useFileUri')

/**
 * Returns an address from which an image can load the file. It is undefined without a path or until
 * it is known, and null if there is no such file.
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
      // Otherwise, a browser keeps the address and its file in memory until the page closes.
      address.then(URL.revokeObjectURL, () => {})
    }
  }, [path])
  return found?.path === path ? found?.uri : undefined
}
