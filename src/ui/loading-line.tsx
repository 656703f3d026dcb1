import type { ReactNode } from "react";
import { classNames } from "./class-names";
import { Spinner } from "./spinner";

/** A text that says what is loading, shown where the content will appear. Set `isCentered` on an empty page. */
export function LoadingLine({
  isCentered = false,
  children,
}: {
  readonly isCentered?: boolean;
  readonly children: ReactNode;
}) {
  return (
    <p
      role="status"
      className={classNames("flex items-center gap-2 text-ink-secondary", isCentered && "justify-center py-16")}
    >
      <Spinner />
      {children}
    </p>
  );
}
