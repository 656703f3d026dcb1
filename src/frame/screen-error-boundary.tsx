import { Component, type ErrorInfo, type ReactNode } from "react";
import { CrashPage } from "./crash-page";

interface Props {
  readonly children: ReactNode;
}

interface State {
  readonly crash: { readonly reason: unknown } | null;
  readonly componentStack: string;
}

/** Shows the crash page when a descendant throws during render. */
export class ScreenErrorBoundary extends Component<Props, State> {
  override state: State = { crash: null, componentStack: "" };

  static getDerivedStateFromError(reason: unknown): Pick<State, "crash"> {
    return { crash: { reason } };
  }

  override componentDidCatch(reason: unknown, { componentStack }: ErrorInfo): void {
    console.error("[app] render crashed:", reason, componentStack);
    this.setState({ componentStack: componentStack ?? "" });
  }

  override render(): ReactNode {
    const { crash, componentStack } = this.state;
    return crash ? <CrashPage reason={crash.reason} componentStack={componentStack} /> : this.props.children;
  }
}
