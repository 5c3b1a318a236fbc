import { crash } from 'app/actions/app'
import { useAppDispatch, useAppSelector } from 'app/ui/hooks/store'
import { Component, type ReactNode } from 'react'
import { CrashScreen } from './CrashScreen'

/** Shows the app until a fatal error occurs. An error while rendering a screen counts as one. */
export function CrashHandler({ children }: { children: ReactNode }) {
  const error = useAppSelector(state => state.app.fatalError)
  const dispatch = useAppDispatch()
  if (error) return <CrashScreen error={error} />
  return <ErrorBoundary onError={error => dispatch(crash(error))}>{children}</ErrorBoundary>
}

interface BoundaryProps {
  children: ReactNode
  onError: (error: Error) => Promise<never>
}

class ErrorBoundary extends Component<BoundaryProps> {
  override state = { hasError: false }

  static getDerivedStateFromError() {
    return { hasError: true }
  }

  override componentDidCatch(error: Error) {
    // The crash screen shows the error. The action always rejects, which adds nothing new.
    this.props.onError(error).catch(() => {})
  }

  override render() {
    return this.state.hasError ? null : this.props.children
  }
}
