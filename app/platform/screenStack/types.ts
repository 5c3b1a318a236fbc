import type { ComponentType, ReactNode } from 'react'

export interface StackScreenProps {
  id: string
  /** The uppermost screen of the stack. The others stay mounted under it. */
  isShown: boolean
  children: ReactNode
}

export interface ScreenStack {
  Stack: ComponentType<{ children: ReactNode }>
  /** Slides in from the right when it joins a stack that is already shown. */
  Screen: ComponentType<StackScreenProps>
}
