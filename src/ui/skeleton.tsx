import type { CSSProperties } from "react";
import { classNames } from "./class-names";

/** A loading placeholder. Give it the size of the content that will replace it. */
export function Skeleton({ className, style }: { readonly className?: string; readonly style?: CSSProperties }) {
  return (
    <span
      aria-hidden="true"
      style={style}
      className={classNames(
        "block animate-shimmer rounded-xs bg-[linear-gradient(100deg,transparent_40%,var(--color-raised-hover)_50%,transparent_60%)] bg-size-[200%_100%] bg-raised",
        className,
      )}
    />
  );
}
