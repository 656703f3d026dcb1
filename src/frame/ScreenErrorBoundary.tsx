import { Component, type ReactNode } from "react";
import { Button } from "@/ui/button";

interface Props {
  readonly children: ReactNode;
}

interface State {
  readonly failure: unknown;
}

/** Stands in for a tree that could not be drawn. What was typed is kept by its own stores, so loading again is safe. */
export class ScreenErrorBoundary extends Component<Props, State> {
  override state: State = { failure: undefined };

  static getDerivedStateFromError(failure: unknown): State {
    return { failure: failure ?? new Error("Unknown failure") };
  }

  override componentDidCatch(failure: unknown): void {
    console.error("[app] render crashed:", failure);
  }

  override render(): ReactNode {
    const { failure } = this.state;
    if (failure === undefined) return this.props.children;
    return (
      <main role="alert" className="flex min-h-full flex-col items-center justify-center gap-4 p-6">
        <h1 className="text-xl font-semibold">Something went wrong on this screen</h1>
        <div className="flex gap-2">
          <Button size="large" onClick={() => navigator.clipboard.writeText(detailsOf(failure))}>
            Copy details
          </Button>
          <Button variant="accent" size="large" onClick={() => location.reload()}>
            Reload
          </Button>
        </div>
      </main>
    );
  }
}

function detailsOf(failure: unknown): string {
  return failure instanceof Error ? (failure.stack ?? failure.message) : String(failure);
}
