import { lastSegment } from "@shared/values/last-segment";
import { FileText } from "lucide-react";
import type { ReactNode } from "react";

interface IdeFileChipProps {
  readonly path: string;
  readonly onOpen: (path: string) => void;
}

export function IdeFileChip({ path, onOpen }: IdeFileChipProps) {
  return (
    <OpenRow icon={<FileText />} title={lastSegment(path)} place={path} action="Open" onOpen={() => onOpen(path)} />
  );
}

interface OpenRowProps {
  readonly icon: ReactNode;
  readonly title: string;
  /** The path or address. */
  readonly place: string;
  readonly action: string;
  readonly onOpen: () => void;
}

/** A full-width button that opens a file or a web page of the computer. */
export function OpenRow({ icon, title, place, action, onOpen }: OpenRowProps) {
  return (
    <button
      type="button"
      className="flex min-h-14 w-full items-center gap-3 rounded-lg bg-card px-3 py-2 text-start inset-ring inset-ring-hairline transition-colors hover:bg-raised active:bg-raised-hover"
      onClick={onOpen}
    >
      <span className="flex-none text-ink-secondary">{icon}</span>
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium">{title}</span>
        <span className="fact block truncate text-ink-secondary">{place}</span>
      </span>
      <span className="flex-none font-medium text-accent-text text-sm">{action}</span>
    </button>
  );
}
