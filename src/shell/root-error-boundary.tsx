/*
 * Catches what is thrown while its children are drawn, keeps it as text and draws the fallback in
 * their place. Nothing here clears that text, so the way back is a fresh mount, as a changed key
 * brings about.
 */
import { Component, type ErrorInfo, type ReactNode } from "react";
import { formatCaughtValue } from "@/base/error-message";
import { RootErrorFallback } from "./late-shell";

interface Props {
  onReload: () => void;
  children: ReactNode;
}

/** Turns a failure to draw anything below it into a screen with a way out. */
export class RootErrorBoundary extends Component<Props, { error: string | null }> {
  override state = { error: null };

  static getDerivedStateFromError(thrown: unknown) {
    return { error: formatCaughtValue(thrown) };
  }

  override componentDidCatch(thrown: unknown, { componentStack }: ErrorInfo) {
    console.error("[RootErrorBoundary] Unhandled render error", { error: formatCaughtValue(thrown), componentStack });
  }

  override render() {
    const { error } = this.state;
    // Compared with null, so that even an empty text counts as a failure.
    if (error === null) return this.props.children;
    return <RootErrorFallback error={error} onReload={this.props.onReload} />;
  }
}
