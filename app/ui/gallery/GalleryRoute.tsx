import { Config } from 'app/core/Config'
import { lazy, type ReactNode, Suspense, useEffect, useState } from 'react'
import { Linking } from 'react-native'

// A bundle of its own, which no driver loads.
const Gallery = lazy(async () => ({ default: (await import('./Gallery')).Gallery }))

/** In a debug build, an address that ends with "gallery" shows the gallery instead of the application. */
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
