import type { CSSProperties } from "react";
import { classNames } from "./class-names";

/** The shape of what is loading. Give it the size that the thing will have. */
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
