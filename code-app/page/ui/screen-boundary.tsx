import { reasonOf } from "@shared/errors/reason";
import { Component, type ReactNode } from "react";
import { EmptyState } from "./layout";

interface State {
  readonly failure?: { readonly error: unknown };
}

/** Shows an error in place of a screen that fails to render, so that the user can still open the others. */
export class ScreenBoundary extends Component<{ readonly children: ReactNode }, State> {
  override state: State = {};

  static getDerivedStateFromError(error: unknown): State {
    return { failure: { error } };
  }

  override render(): ReactNode {
    const { failure } = this.state;
    return failure ? (
      <EmptyState title="This screen can't be shown" text={reasonOf(failure.error)} />
    ) : (
      this.props.children
    );
  }
}
