import { toDisplayWorkspacePath } from "@/lib/workspace/display-path";
import { FileTypeIcon, PathCrumbs } from "@/ui";
import { ENTER_ANIMATION, staggerDelay } from "./enter-animation";
import type { FolderEntry } from "./listing";
import { MoreLine } from "./more-line";
import { ResultFrame } from "./result-frame";

const SHOWN = 24;

export interface FolderToolViewProps {
  readonly path: string;
  readonly entries: readonly FolderEntry[];
}

/** A folder listing, with subfolders first. */
export function FolderToolView({ path, entries }: FolderToolViewProps) {
  const sorted = entries.toSorted(
    (one, other) => Number(other.isFolder) - Number(one.isFolder) || one.name.localeCompare(other.name),
  );
  return (
    <ResultFrame testId="tool-view-folder" className="grid gap-2.5 p-3">
      <PathCrumbs path={path} />
      {entries.length === 0 && <p className="text-ink-secondary text-sm">This folder is empty.</p>}
      <ul className="grid grid-cols-[repeat(auto-fill,minmax(9rem,1fr))] gap-1">
        {sorted.slice(0, SHOWN).map(({ name, isFolder }, index) => (
          <li
            key={name}
            title={toDisplayWorkspacePath(name)}
            className={`flex min-w-0 items-center gap-1.5 rounded-sm px-1.5 py-1 ${ENTER_ANIMATION}`}
            style={staggerDelay(index)}
          >
            <FileTypeIcon name={name} isFolder={isFolder} className="size-3.5" />
            <span className="truncate text-sm">{toDisplayWorkspacePath(name)}</span>
          </li>
        ))}
      </ul>
      <MoreLine count={entries.length - SHOWN} />
    </ResultFrame>
  );
}
