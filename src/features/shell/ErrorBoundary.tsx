import { Component, type PropsWithChildren, type ReactNode } from 'react'
import { queryClient } from '#/lib/queryClient'
import { ErrorState } from '#/ui/EmptyState'
import { Screen } from '#/ui/Screen'

interface Props {
  /** What stands in place of the part that failed. */
  fallback: (retry: () => void) => ReactNode
}

/** Keeps a fault in one part of the app from taking the rest with it. React itself logs the fault. */
export class ErrorBoundary extends Component<PropsWithChildren<Props>, { failed: boolean }> {
  override state = { failed: false }

  static getDerivedStateFromError = () => ({ failed: true })

  retry = () => {
    // The answers that it was drawn from may be the reason, so they are asked for anew.
    queryClient.removeQueries({ type: 'inactive' })
    this.setState({ failed: false })
  }

  override render() {
    return this.state.failed ? this.props.fallback(this.retry) : this.props.children
  }
}

/** Around each screen of a navigator: `screenLayout={screenBoundary}`. */
export const screenBoundary = ({ children }: PropsWithChildren) => (
  <ErrorBoundary fallback={retry => <FailedScreen retry={retry} />}>{children}</ErrorBoundary>
)

export const tabBoundary = ({ children }: PropsWithChildren) => (
  <ErrorBoundary fallback={retry => <FailedScreen retry={retry} tab />}>{children}</ErrorBoundary>
)

const FailedScreen = ({ retry, tab = false }: { retry: () => void; tab?: boolean }) => (
  <Screen title="Something went wrong" tab={tab}>
    <ErrorState title="This page can't be shown" text="The rest of Tethervow still works." onRetry={retry} />
  </Screen>
)
