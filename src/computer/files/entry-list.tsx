import { useVirtualizer } from "@tanstack/react-virtual";
import { useRef } from "react";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { EntryTile } from "./entry-tile";
import type { FolderLayout, FolderRow } from "./folder-rows";
import type { WorkspaceEntry } from "./workspace-requests";

interface EntryListProps {
  readonly rows: readonly FolderRow[];
  readonly layout: FolderLayout;
  readonly openingPath?: string;
  readonly onChoose: (entry: WorkspaceEntry) => void;
}

/** The entries of a folder, virtualised. */
export function EntryList({ rows, layout, openingPath, onChoose }: EntryListProps) {
  const scroller = useRef<HTMLDivElement>(null);
  // The tiles grow with the font size that the user has set in the browser.
  const scale = Number.parseFloat(getComputedStyle(document.documentElement).fontSize) / 16;
  const lineHeight = useIsPhoneLayout() ? 52 : 40;
  const heights = {
    heading: 32,
    directory: layout === "grid" ? 56 : lineHeight,
    file: layout === "grid" ? 116 : lineHeight,
  };
  const virtualizer = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scroller.current,
    estimateSize: (index) => scale * heights[rows[index]?.kind ?? "heading"],
    // A new function on each render makes the virtualizer read the row heights again, which depend on the layout.
    getItemKey: (index) => index,
    overscan: 6,
    paddingEnd: 12,
  });
  return (
    <div ref={scroller} className="min-h-0 flex-1 overflow-y-auto px-2">
      <div className="relative" style={{ height: virtualizer.getTotalSize() }}>
        {virtualizer.getVirtualItems().map(({ index, start, size }) => {
          const row = rows[index];
          const style = { top: start, height: size };
          if (!row) return null;
          if (row.kind === "heading") {
            return (
              <h3 key={index} style={style} className="absolute px-2 pt-3 font-semibold text-ink-secondary text-xs">
                {row.title}
              </h3>
            );
          }
          const gridTemplateColumns = `repeat(${row.columns}, minmax(0, 1fr))`;
          return (
            <div key={index} style={{ ...style, gridTemplateColumns }} className="absolute inset-x-0 grid">
              {row.entries.map((entry) => (
                <EntryTile
                  key={entry.path}
                  entry={entry}
                  layout={layout}
                  isOpening={entry.path === openingPath}
                  onClick={() => onChoose(entry)}
                />
              ))}
            </div>
          );
        })}
      </div>
    </div>
  );
}
