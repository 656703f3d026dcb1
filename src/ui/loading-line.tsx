import type { ReactNode } from "react";
import { Spinner } from "./spinner";

/** A text that says what is loading, shown where the content will appear. */
export function LoadingLine({ children }: { readonly children: ReactNode }) {
  return (
    <p role="status" className="flex items-center gap-2 text-ink-secondary">
      <Spinner />
      {children}
    </p>
  );
}
