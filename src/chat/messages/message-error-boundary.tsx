import { Component, type ReactNode } from "react";

interface Props {
  readonly fallbackText: string;
  readonly children: ReactNode;
}

/** Falls back to the message's plain text if rendering throws. */
export class MessageErrorBoundary extends Component<Props, { readonly hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown): void {
    console.error("[chat] a message failed to render:", error);
  }

  override render(): ReactNode {
    if (!this.state.hasFailed) return this.props.children;
    return <p className="wrap-anywhere whitespace-pre-wrap text-lg">{this.props.fallbackText}</p>;
  }
}
