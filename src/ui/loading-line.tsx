import type { ReactNode } from "react";
import { classNames } from "./class-names";
import { Spinner } from "./spinner";

/** Says what is loading, in the place where it will appear. `isCentered` is for an empty page. */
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
