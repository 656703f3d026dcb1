import { Folder } from "lucide-react";
import { Fragment } from "react";
import { toDisplayWorkspacePath } from "@/lib/workspace/display-path";
import { classNames } from "./class-names";

/** A folder path on one line. Each segment is truncated when space runs out. */
export function PathCrumbs({ path }: { readonly path: string }) {
  const segments = toDisplayWorkspacePath(path).split(/[\\/]/).filter(Boolean);
  return (
    <span dir="ltr" className="flex min-w-0 items-center gap-1.5 text-ink-secondary">
      <Folder className="size-3.5 text-accent-text" />
      {segments.map((segment, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: path segments are identified by position
        <Fragment key={index}>
          {index > 0 && <span className="text-ink-tertiary">/</span>}
          <span className={classNames("truncate", index === segments.length - 1 && "font-medium text-ink")}>
            {segment}
          </span>
        </Fragment>
      ))}
    </span>
  );
}
