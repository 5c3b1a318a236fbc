import type { ComponentType, ReactNode } from 'react'

export interface StackScreenProps {
  id: string
  /** True for the top screen of the stack. The others stay mounted below it. */
  isShown: boolean
  children: ReactNode
}

export interface ScreenStack {
  Stack: ComponentType<{ children: ReactNode }>
  /** Slides in from the right if it is added to a stack that is already shown. */
  Screen: ComponentType<StackScreenProps>
}
