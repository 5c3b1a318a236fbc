import { createContext, useContext, useMemo } from 'react'
import { useWindowDimensions } from 'react-native'

export interface Size {
  width: number
  height: number
}

export interface WindowShape {
  isLandscape: boolean
  isSmallScreen: boolean
}

export type ScreenDimensions = Size & WindowShape

/**
 * The measured size of the main view. Undefined outside a `ScreenContainer` and before it is
 * measured.
 */
export const MainViewDimensionsContext = createContext<Size | undefined>(undefined)

/** Returns the size and shape of the app's whole window. */
export function useDimensions() {
  const { width, height } = useWindowDimensions()
  return useMemo(() => describe({ width, height }), [width, height])
}

/**
 * Returns the size and shape of the main view, which is the window without system bars and toasts.
 */
export function useMainViewDimensions() {
  const window = useDimensions()
  const mainView = useContext(MainViewDimensionsContext)
  return useMemo(() => (mainView ? describe(mainView) : window), [mainView, window])
}

/** Returns the shape of the main view. */
export function useWindowShape(): WindowShape {
  return useMainViewDimensions()
}

function describe({ width, height }: Size): ScreenDimensions {
  return {
    width,
    height,
    isLandscape: width > height,
    isSmallScreen: Math.min(width, height) < 600,
  }
}
