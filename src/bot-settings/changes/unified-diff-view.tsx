import { defaultRangeExtractor, useVirtualizer } from "@tanstack/react-virtual";
import { useMemo, useRef } from "react";
import { copySelectedRows, selectionEndRows, useSelectionWithin } from "@/lib/text/selected-rows";
import { toDisplayWorkspacePath } from "@/lib/workspace/display-path";
import { classNames } from "@/ui/class-names";
import { ScrollBox } from "../section-parts";

const LINE_PX = 20;
/**
 * Only the beginning of a longer line is rendered. A whole one, such as a minified script, would take the browser
 * seconds.
 */
const LINE_LENGTH_MAX = 10_000;

/** The styles of a diff's lines, by prefix. The first prefix that matches a line applies. */
const LINE_STYLES = [
  ["+++", "text-ink-secondary"],
  ["---", "text-ink-secondary"],
  ["+", "bg-success-tint text-success"],
  ["-", "bg-danger-tint text-danger"],
  ["@@", "text-accent-text"],
  ["diff ", "font-semibold"],
] as const;

/** The lines of a diff that name a file. */
const FILE_LINE = /^(?:diff |rename |copy |--- |\+\+\+ )/;

/** Shows a diff. Only the visible lines are rendered, because a commit can change megabytes of text. */
export function UnifiedDiffView({ text }: { readonly text: string }) {
  const scroller = useRef<HTMLElement>(null);
  const list = useRef<HTMLDivElement>(null);
  useSelectionWithin(list);
  const lines = useMemo(() => text.split("\n").map(shownLine), [text]);
  const longest = useMemo(() => lines.reduce((length, line) => Math.max(length, line.length), 0), [lines]);
  const virtualizer = useVirtualizer({
    count: lines.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => LINE_PX,
    overscan: 20,
    rangeExtractor: (range) =>
      [...new Set([...defaultRangeExtractor(range), ...selectionEndRows(list.current)])].sort((a, b) => a - b),
  });
  return (
    <ScrollBox ref={scroller} label="Diff" className="max-h-112 rounded-md bg-inset py-2">
      <div
        ref={list}
        onCopy={(event) =>
          copySelectedRows(event, list.current, (ends) => {
            const [start, end] = ends ?? [];
            const copied = lines.slice(start?.row, end && end.row + 1);
            if (end) copied.push((copied.pop() ?? "").slice(0, end.offset));
            return copied.join("\n").slice(start?.offset);
          })
        }
        dir="ltr"
        className="relative min-w-full whitespace-pre font-mono text-sm"
        style={{ height: virtualizer.getTotalSize(), width: `calc(${longest}ch + 1.5rem)` }}
      >
        {virtualizer.getVirtualItems().map(({ index, start, size }) => {
          const line = lines[index] ?? "";
          return (
            <div
              key={index}
              data-row={index}
              className={classNames("absolute inset-x-0 px-3", styleOf(line))}
              style={{ top: start, height: size, lineHeight: `${size}px` }}
            >
              {line}
            </div>
          );
        })}
      </div>
    </ScrollBox>
  );
}

function shownLine(line: string): string {
  const shown = FILE_LINE.test(line) ? toDisplayWorkspacePath(line) : line;
  return shown.length > LINE_LENGTH_MAX ? `${shown.slice(0, LINE_LENGTH_MAX)}…` : shown;
}

function styleOf(line: string): string {
  return LINE_STYLES.find(([prefix]) => line.startsWith(prefix))?.[1] ?? "text-ink-secondary";
}
