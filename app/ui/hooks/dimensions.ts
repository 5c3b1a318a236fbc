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

/** The measured main view; nothing outside a screen container and before its first measurement. */
export const MainViewDimensionsContext = createContext<Size | undefined>(undefined)

/** The application's whole window. */
export function useDimensions() {
  const { width, height } = useWindowDimensions()
  return useMemo(() => describe({ width, height }), [width, height])
}

/** What the safe area leaves of the window. */
export function useMainViewDimensions() {
  const window = useDimensions()
  const mainView = useContext(MainViewDimensionsContext)
  return useMemo(() => (mainView ? describe(mainView) : window), [mainView, window])
}

/** The shape of the main view. */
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
