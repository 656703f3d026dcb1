import { Component, type ReactNode } from "react";

interface Props {
  readonly fallbackText: string;
  readonly children: ReactNode;
}

/** Shows a message's plain text where it cannot be drawn as it should. */
export class MessageErrorBoundary extends Component<Props, { readonly hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(problem: unknown): void {
    console.error("[chat] a message could not be drawn:", problem);
  }

  override render(): ReactNode {
    if (!this.state.hasFailed) return this.props.children;
    return <p className="wrap-anywhere whitespace-pre-wrap text-lg">{this.props.fallbackText}</p>;
  }
}
