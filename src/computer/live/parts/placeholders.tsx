import type { ComponentProps, ReactNode } from "react";
import { canShowInFolder } from "@/lib/links/local-path";
import { Button, Skeleton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { openTouchedFile } from "../desktop/open-file";

/** A loading placeholder for lines of text. `widths` are in percent. */
export function SkeletonLines({ widths }: { readonly widths: readonly number[] }) {
  return (
    <div className="space-y-3">
      {widths.map((width, index) => (
        <Skeleton key={width} className="h-3.5" style={{ width: `${width}%`, animationDelay: `${index * 120}ms` }} />
      ))}
    </div>
  );
}

export function PageSkeleton({ isStill = false }: { readonly isStill?: boolean }) {
  return (
    <div className={classNames("size-full space-y-5 overflow-clip p-8", isStill && "**:animate-none **:bg-none")}>
      <Skeleton className="h-7 w-2/3" />
      {isStill ? (
        <div className="h-40 rounded-lg [background:var(--portal-page-art)]!" />
      ) : (
        <Skeleton className="h-40" />
      )}
      <SkeletonLines widths={[100, 94, 97, 72]} />
    </div>
  );
}

export function LoadingPage() {
  return (
    <Centered>
      <Skeleton className="h-3 w-48" />
      Loading the full page…
    </Centered>
  );
}

export function Centered({ children }: { readonly children: ReactNode }) {
  return (
    <div className="wrap-anywhere flex size-full flex-col items-center justify-center gap-3 overflow-clip p-6 text-center text-ink-secondary text-lg">
      {children}
    </div>
  );
}

/** A scrollable area that fills its parent. It can be focused, so that the keyboard scrolls it too. */
export function ScrollArea({ className, ...props }: ComponentProps<"div">) {
  return (
    <div
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the content has no control that could take the focus
      tabIndex={0}
      data-own-arrow-keys
      className={classNames("relative size-full overflow-auto -outline-offset-2", className)}
      {...props}
    />
  );
}

/** Only files of the bot's cloud computer can be read. One on the user's own computer can be opened there. */
export function UnreadableFile({ path }: { readonly path: string }) {
  if (!canShowInFolder(path)) {
    return <Centered>This file can't be read. It may have been deleted, or the computer is asleep.</Centered>;
  }
  return (
    <Centered>
      This file can't be read here. If it is on your own computer, “Open” shows it in its folder.
      <Button onClick={() => void openTouchedFile(path)}>Open</Button>
    </Centered>
  );
}
