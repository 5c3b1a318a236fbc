import { Config } from 'app/core/Config'
import { lazy, type ReactNode, Suspense, useEffect, useState } from 'react'
import { Linking } from 'react-native'

// In a separate bundle, which drivers never load.
const Gallery = lazy(async () => ({ default: (await import('./Gallery')).Gallery }))

/**
 * Shows the gallery instead of the app if this is a debug build and the address ends with
 * "gallery".
 */
export function GalleryRoute({ children }: { children: ReactNode }) {
  const [isGallery, setGallery] = useState(false)
  useEffect(() => {
    if (!Config.DEBUG) return
    void Linking.getInitialURL().then(address => setGallery(/\bgallery$/.test(address ?? '')))
  }, [])
  if (!isGallery) return children
  return (
    <Suspense>
      <Gallery />
    </Suspense>
  )
}
