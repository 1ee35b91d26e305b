import { Component, type ReactNode } from "react";

export type Retry = () => void;

/**
 * Keeps a fault of one part of the window from taking all of it away: uncaught, it would leave an
 * empty page, and with it the open project. React writes the error itself to the console.
 */
export class ErrorBoundary extends Component<{
  fallback: (retry: Retry) => ReactNode;
  children: ReactNode;
}> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  private readonly retry = () => this.setState({ hasFailed: false });

  override render() {
    return this.state.hasFailed ? this.props.fallback(this.retry) : this.props.children;
  }
}
